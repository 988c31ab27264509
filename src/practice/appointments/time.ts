// Dates and times in the formats of the appointment service.

/** Returns a date as year-month-day@weekday, without leading zeros. Sunday is 0. */
export const formatDateWithWeekday = (date = new Date()): string =>
  `${[date.getFullYear(), date.getMonth() + 1, date.getDate()].join('-')}@${date.getDay()}`

/** Returns a time in the format "09:05". */
export const formatTime = (date = new Date()): string =>
  [date.getHours(), date.getMinutes()].map(part => String(part).padStart(2, '0')).join(':')

/** Returns the first slot that hasn't begun yet, if any. The service sends some times without a leading zero, such as 9:00. */
export const nextAppointmentSlot = <Slot extends { time: string }>(slots: Slot[], now = new Date()): Slot | undefined =>
  slots.find(({ time }) => time.padStart(5, '0') > formatTime(now))
