/**
 * Replaces a picture by a YouTube video, which starts at once. The video covers the screen if `fullScreen` is "true".
 */
export const Function_PUBPOPUPYouTube = (fullScreen: string, videoId: string, picture: HTMLElement) => {
  const player = document.createElement('iframe')
  player.src = `https://www.youtube.com/embed/${encodeURIComponent(videoId)}?autoplay=1`
  player.classList.toggle('full_screen', fullScreen === 'true')
  player.allow = 'autoplay; fullscreen'
  picture.hidden = true
  picture.after(player)
}
