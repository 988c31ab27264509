/** The phone's date and time as the sign-in keeps it: 05/03/2024  9:07:02. */
export const Get__hours_minutes_seconds = (now = new Date()) => {
  const two = (value: number) => String(value).padStart(2, '0')
  const date = [two(now.getDate()), two(now.getMonth() + 1), now.getFullYear()].join('/')
  return `${date}  ${now.getHours()}:${two(now.getMinutes())}:${two(now.getSeconds())}`
}
