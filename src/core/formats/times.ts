/** Returns a time such as 05/03/2024  9:07:02. */
export const formatSignInTime = (date = new Date()): string => {
  const twoDigits = (value: number) => String(value).padStart(2, '0')
  const day = [twoDigits(date.getDate()), twoDigits(date.getMonth() + 1), date.getFullYear()].join('/')
  return `${day}  ${date.getHours()}:${twoDigits(date.getMinutes())}:${twoDigits(date.getSeconds())}`
}

// Exported under the name that the platform's documentation uses.
export { formatSignInTime as Get__hours_minutes_seconds }
