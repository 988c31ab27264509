/** Lets a long list show its first rows immediately, and add the other rows afterwards. */
export const waitForNextPaint = () => new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)))
