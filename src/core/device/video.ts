/** Plays a video inside the app, in the place of its picture. */
export const Function_PUBPOPUPYouTube = (id: string, picture: HTMLElement) => {
  const player = document.createElement('iframe')
  player.src = `https://www.youtube.com/embed/${encodeURIComponent(id)}?autoplay=1`
  player.allow = 'autoplay; fullscreen'
  picture.hidden = true
  picture.after(player)
}
