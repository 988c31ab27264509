import { ownWords } from '../langjs'

export interface Hours {
  from: string
  to: string
}

const backwards = {
  fr: 'Vérifiez ces heures\u00a0: la fin n’est pas après le début.',
  ar: 'تحقق من هذه الأوقات: وقت النهاية يسبق وقت البداية أو يساويه.',
  en: 'Check these hours: the end isn’t after the start.',
}

const minutes = (time: string) => {
  const [, hour = '', minute = ''] = /^(\d+):(\d+)$/.exec(time) ?? []
  return hour && Number(hour) * 60 + Number(minute)
}

/** Beside hours that end before they begin. Only the person can know what they mean. Midnight ends the day. */
export const hoursHint = ({ from, to }: Hours) => {
  const [start, end] = [minutes(from), minutes(to)]
  return start !== '' && end && end <= start ? ownWords(backwards) : ''
}
