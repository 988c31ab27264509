import { localized } from '../langjs'

export interface Hours {
  from: string
  to: string
}

const backwards = {
  fr: 'Vérifiez ces horaires\u00a0: la fin devrait être après le début.',
  ar: 'تحقق من هذه الأوقات: وقت النهاية يسبق وقت البداية أو يساويه.',
  en: 'Check these hours: the end should be after the start.',
}

const minutes = (time: string) => {
  const [, hour = '', minute = ''] = /^(\d+):(\d+)$/.exec(time) ?? []
  return hour && Number(hour) * 60 + Number(minute)
}

/** Beside hours that end before they begin. Only the person can know what they mean. Midnight ends the day. */
export const hoursWarning = ({ from, to }: Hours) => {
  const [start, end] = [minutes(from), minutes(to)]
  return start !== '' && end && end <= start ? localized(backwards) : ''
}

/** What two people change of a week: each half of a day by itself. */
export const flattenWeek = <Half>(week: Record<string, Half>[]): Record<string, Half> =>
  Object.fromEntries(week.flatMap((day, at) => Object.entries(day).map(([half, hours]) => [`${half} ${at}`, hours])))

/** The week with what has become of its halves. */
export const unflattenWeek = <Day extends object>(week: Day[], changed: Record<string, unknown>) =>
  week.map((day, at) => Object.fromEntries(Object.keys(day).map(half => [half, changed[`${half} ${at}`]])) as Day)
