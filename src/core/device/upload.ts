/** Sends a picture to an upload script and gives the script's plain answer. Tells how much has gone out, from 0 to 1. */
export const upload = (address: string, picture: File, onProgress: (part: number) => void = () => {}) =>
  new Promise<string>((resolve, reject) => {
    const form = new FormData()
    form.append('file', picture)
    // Only this kind of request tells its progress.
    const request = new XMLHttpRequest()
    request.open('POST', address)
    request.upload.onprogress = ({ loaded, total }) => total && onProgress(loaded / total)
    request.onerror = () => reject(new Error('The upload did not get through.'))
    request.onload = () =>
      request.status < 400
        ? resolve(request.responseText.trim())
        : reject(new Error(`The upload was answered with ${request.status}.`))
    request.send(form)
  })
