/** Sends a picture to an upload script and gives the script's plain answer. */
export const upload = async (address: string, picture: Blob) => {
  const form = new FormData()
  form.append('file', picture, 'picture.jpg')
  const reply = await fetch(address, { method: 'POST', body: form })
  if (!reply.ok) throw new Error(`The upload was answered with ${reply.status}.`)
  return (await reply.text()).trim()
}
