/**
 * Resolves once the browser has displayed what was just rendered. A long list can then appear with its first rows, and
 * get the other rows afterwards.
 */
export const afterNextPaint = () => new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)))
