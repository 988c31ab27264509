import type { Visits } from './visit'

export default {} satisfies Visits
