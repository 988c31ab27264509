/** Returns a date in the format of the appointment service: year-month-day@weekday, without leading zeros. Sunday is 0. */
export const formatDateWithWeekday = (date = new Date()): string =>
  `${[date.getFullYear(), date.getMonth() + 1, date.getDate()].join('-')}@${date.getDay()}`
