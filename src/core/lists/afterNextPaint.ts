// For what takes long to draw: what is in sight stands there first, and then comes the rest.
//
//   draw()
//   await painted()
//   isWhole = true

export const afterNextPaint = () => new Promise(done => requestAnimationFrame(() => setTimeout(done)))
