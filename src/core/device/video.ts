/**
 * Plays a YouTube video in place of its preview picture. If `fullScreen` is "true", as the servers write it, the video
 * fills the screen below the popup's buttons.
 */
export const playVideo = (fullScreen: string, videoId: string, picture: HTMLElement): void => {
  const player = document.createElement('iframe')
  player.src = `https://www.youtube.com/embed/${encodeURIComponent(videoId)}?autoplay=1`
  player.classList.toggle('full_screen', fullScreen === 'true')
  player.allow = 'autoplay; fullscreen'
  picture.hidden = true
  picture.after(player)
}

// Exported under the name that the platform's documentation uses.
export { playVideo as Function_PUBPOPUPYouTube }
