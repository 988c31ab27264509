// The servers may offer rows for which there is no service yet: all of them say so, and lead back.
import { notAvailable } from './notAvailable'

export default notAvailable('Gistion', { onlyWay: true })
