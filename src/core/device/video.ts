import { openOutside } from './links'

/** Plays a video full screen. A missing player is no reason to stop anything. */
export const Function_PUBPOPUPYouTube = (id: string) =>
  /^[\w-]+$/.test(id) && openOutside(`https://www.youtube.com/embed/${id}`)
