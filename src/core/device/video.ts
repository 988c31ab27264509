/** Plays a video inside the app, in the place of its picture or over the whole screen. */
export const Function_PUBPOPUPYouTube = (fullScreen: string, id: string, picture: HTMLElement) => {
  const player = document.createElement('iframe')
  player.src = `https://www.youtube.com/embed/${encodeURIComponent(id)}?autoplay=1`
  player.classList.toggle('full_screen', fullScreen === 'true')
  player.allow = 'autoplay; fullscreen'
  picture.hidden = true
  picture.after(player)
}
