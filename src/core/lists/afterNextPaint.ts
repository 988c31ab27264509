/**
 * Resolves when the browser has displayed the last render. Lets a screen show its visible part first, and then the rest:
 *
 *   draw()
 *   await afterNextPaint()
 *   showsAllRows = true
 *   draw()
 */
export const afterNextPaint = () => new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)))
