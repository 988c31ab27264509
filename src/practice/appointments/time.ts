// The day as the appointment service writes it, and where in it a practice is now.

/** Year-month-day@weekday, without leading noughts; Sunday is 0. */
export const serverDay = (now = new Date()) =>
  `${[now.getFullYear(), now.getMonth() + 1, now.getDate()].join('-')}@${now.getDay()}`

export const clock = (now = new Date()) =>
  [now.getHours(), now.getMinutes()].map(part => String(part).padStart(2, '0')).join(':')

/** The first that has not begun; none when the day is over. Some times are written 9:00, others 09:00. */
export const nextSlot = <Slot extends { time: string }>(slots: Slot[], now = new Date()) =>
  slots.find(({ time }) => time.padStart(5, '0') > clock(now))
