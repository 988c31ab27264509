export const waitForNextPaint = () => new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)))
