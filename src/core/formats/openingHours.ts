import { localized } from '../langjs'

export interface Hours {
  from: string
  to: string
}

/** Sunday is 0. */
export const daysFromMonday = [1, 2, 3, 4, 5, 6, 0]

const endsTooEarly = {
  fr: 'Vérifiez ces horaires\u00a0: la fin devrait être après le début.',
  ar: 'تحقق من هذه الأوقات: وقت النهاية يسبق وقت البداية أو يساويه.',
  en: 'Check these hours: the end should be after the start.',
}

/** Returns the minutes since midnight, or undefined if `time` isn't a valid time. */
const minutesOf = (time: string) => {
  const [, hour, minute] = /^(\d+):(\d+)$/.exec(time) ?? []
  return hour === undefined ? undefined : Number(hour) * 60 + Number(minute)
}

/** Returns a warning if the end isn't after the start, or '' if the hours are valid. */
export const hoursWarning = ({ from, to }: Hours): string => {
  const start = minutesOf(from)
  const end = minutesOf(to)
  // An end at 0:00 means the end of the day, so it's later than any start.
  const isValid = start === undefined || !end || end > start
  return isValid ? '' : localized(endsTooEarly)
}

/** Returns "morning 0" for the morning of the first day, for example. */
const halfDayKey = (half: string, dayIndex: number) => `${half} ${dayIndex}`

/** Splits a week into half-days, so that changes by two users to the same week can be merged half-day by half-day. */
export const halfDaysOfWeek = <Half>(week: Record<string, Half>[]): Record<string, Half> =>
  Object.fromEntries(
    week.flatMap((day, dayIndex) => Object.entries(day).map(([half, hours]) => [halfDayKey(half, dayIndex), hours])),
  )

/** Returns a copy of the week with the opening hours from `halfDays`. */
export const buildWeekFromHalfDays = <Day extends object>(week: Day[], halfDays: Record<string, unknown>): Day[] =>
  week.map((day, dayIndex) => {
    const newHours = Object.keys(day).map(half => [half, halfDays[halfDayKey(half, dayIndex)]])
    return Object.fromEntries(newHours)
  })
