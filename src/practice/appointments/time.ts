// Dates and times in the formats of the appointment service.

/** Returns a date as year-month-day@weekday, without leading zeros. Sunday is 0. */
export const formatDateWithWeekday = (date = new Date()): string =>
  `${[date.getFullYear(), date.getMonth() + 1, date.getDate()].join('-')}@${date.getDay()}`

/** Returns a time in the format "09:05". */
export const formatTime = (date = new Date()): string =>
  [date.getHours(), date.getMinutes()].map(part => String(part).padStart(2, '0')).join(':')

/** The service sends some times without a leading zero, such as 9:00. */
export const hasBegun = ({ time }: { time: string }, now = new Date()): boolean =>
  time.padStart(5, '0') <= formatTime(now)
