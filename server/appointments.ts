// The appointment service: each practice has an account of its own there, with its day, its patients' comments, its
// public page and the browsers that are logged in.
import { randomUUID } from 'node:crypto'
import {
  appointmentAccountCodes,
  browserLoginCodes,
  type Half,
  LIST_appointmentlist,
  LIST_appointmentswaiting,
  LIST_appointmentswaiting_active,
  LIST_appointmentswaiting_dell,
  LIST_comments,
  LIST_comments_active,
  LIST_comments_dell,
  LIST_connecteddevices,
  LIST_information,
  LIST_settings,
  LIST_settings_Edite,
  LIST_settings_Edite2,
  LIST_websitelink,
  linkAccountCodes,
  login_QR,
  noAppointmentsCodes,
  profileVerbs,
  RENDEZVOUS,
  RENDEZVOUS_selectcompte,
} from '../src/core/wire/appointments'
import { changedCode, notAllowedCode, nothingFoundCode, writeFailedCode } from '../src/core/wire/responseCodes'
import { appointmentRights } from '../src/core/wire/rights'
import type { Verb } from '../src/core/wire/verb'
import {
  type AppointmentAccount,
  createPractice,
  formatDay,
  noOpeningHours,
  sampleBookings,
  stamp,
} from './appointmentSamples'
import { terminalCommands, terminalQr } from './commands'
import { dateDaysAgo, newId } from './people'
import { type Context, handle, type Member } from './platform'
import { isAdmin, isPracticeWith } from './rights'
import { cityOf } from './startup'
import type { World } from './world'

// ---- Who may do what ----

/** Patients come to the first practice every day anew. */
const openDay = ({ appointments }: World) => {
  const { accounts, day } = appointments
  if (day !== formatDay(new Date())) Object.assign(appointments, sampleBookings(accounts[0]?.id ?? ''))
}

const staff = isPracticeWith(appointmentRights.enter)
/** What a practice says of itself is its administrator's to say. */
const owner = (asker: Member) => staff(asker) && isAdmin(asker)

/** The account that somebody names, when it is their practice's own. */
const ownAccount = ({ world, asker }: Context, id: string) => {
  openDay(world)
  return world.appointments.accounts.find(item => item.id === id && item.owner === asker.account.id)
}

/** Another practice's appointments are nobody else's. */
const refused = { code: notAllowedCode }
const empty = { code: nothingFoundCode }
const changed = { code: changedCode }
const failed = { code: writeFailedCode }

const rows = <Row>(infodata: Row[]) => (infodata.length ? { infodata } : empty)

const dateText = (day: string, language: string) => {
  const [year = 0, month = 1, date = 1] = day.split('-').map(Number)
  const format = { weekday: 'long', day: 'numeric', month: 'long' } as const
  return new Date(year, month - 1, date).toLocaleDateString(language === 'ar' ? 'ar-u-nu-latn' : language, format)
}

// ---- The link ----

/** Accounts of the practice's name that nobody runs yet. */
const candidates = ({ world }: Context, practice: string) =>
  world.appointments.accounts.filter(({ owner, name }) => !owner && name.toLowerCase() === practice.toLowerCase())

handle(RENDEZVOUS, staff, ({ account: id, name: practice }, context) => {
  const { world, asker } = context
  openDay(world)
  if (id !== asker.account.id) return refused
  const { accounts, bookings, comments, browsers } = world.appointments
  const linked = accounts.find(({ owner }) => owner === id)
  if (!linked) {
    const offered = candidates(context, practice).map(({ id, name, city, district }) => ({
      id,
      name,
      city: cityOf(world, city)?.label ?? '',
      district,
    }))
    return { code: appointmentAccountCodes.notLinked, infodata: offered }
  }
  const count = (items: { account: string }[]) => String(items.filter(({ account }) => account === linked.id).length)
  return {
    code: appointmentAccountCodes.linked,
    counts: {
      appointmentlist: count(bookings.filter(({ confirmed }) => confirmed)),
      appointmentswaiting: count(bookings.filter(({ confirmed }) => !confirmed)),
      comments: count(comments),
      connecteddevices: count(browsers),
    },
    account: linked.id,
  }
})

handle(RENDEZVOUS_selectcompte, owner, ({ account: id, chosen, name, kind, city }, context) => {
  const { world, asker } = context
  const { accounts } = world.appointments
  if (id !== asker.account.id) return { code: linkAccountCodes.failed }
  // The app sends it again when the reply was lost.
  if (accounts.some(({ owner }) => owner === id)) return { code: linkAccountCodes.linked }
  const { district } = asker.account
  const found =
    chosen === 'new'
      ? createPractice({ id: newId(world), name, kind, city, district })
      : candidates(context, asker.account.name).find(({ id }) => id === chosen)
  if (!found) return { code: linkAccountCodes.failed }
  found.owner = id
  if (chosen === 'new') accounts.push(found)
  return { code: linkAccountCodes.linked }
})

// ---- The day ----

/** From midnight to midnight, whatever somebody typed. */
const minutesOf = (time: string) => {
  const [hours = 0, minutes = 0] = time.split(':').map(Number)
  return Math.max(0, Math.min(hours * 60 + minutes, 24 * 60))
}

const slotTimes = (hours: Half, every: number) => {
  if (!hours) return []
  const start = minutesOf(hours.from)
  return Array.from({ length: Math.floor((minutesOf(hours.to) - start) / every) }, (_, at) => {
    const time = start + at * every
    return [Math.floor(time / 60), time % 60].map(part => String(part).padStart(2, '0')).join(':')
  })
}

const periods: Record<string, [string, string]> = {
  fr: ['Matin', 'Après-midi'],
  ar: ['الصباح', 'بعد الزوال'],
  en: ['Morning', 'Afternoon'],
}

/** The practice's slots of a day. A booking keeps its time when appointments become longer or shorter. */
const dayView = (world: World, of: AppointmentAccount, day: string, weekday: number, language: string) => {
  const { morning, afternoon } = of.information.hours[weekday] ?? noOpeningHours
  const bookings = world.appointments.bookings.filter(item => item.account === of.id && item.day === day)
  const confirmed = bookings.filter(item => item.confirmed)
  const waiting = bookings.filter(item => !item.confirmed)
  const isMorning = (time: string) => minutesOf(time) < 13 * 60
  const slots = (hours: Half, early: boolean) => {
    const booked = bookings.map(({ time }) => time).filter(time => isMorning(time) === early)
    return [...new Set([...slotTimes(hours, Number(of.minutes)), ...booked])].sort().map(time => {
      const booking = bookings.find(item => item.time === time)
      if (!booking) return { time }
      const among = booking.confirmed ? confirmed : waiting
      return { time, booking: { at: among.indexOf(booking), confirmed: booking.confirmed } }
    })
  }
  const [s_list, m_list] = [slots(morning, true), slots(afternoon, false)]
  const [early, late] = periods[language] ?? periods.fr ?? []
  return {
    counttotal: String(confirmed.length),
    s_period: s_list.length ? early : undefined,
    s_list,
    m_period: m_list.length ? late : undefined,
    m_list,
    Ly_list: confirmed,
    Lw_list: waiting,
  }
}

handle(LIST_appointmentlist, staff, ({ account: id, day: asked, language }, context) => {
  const of = ownAccount(context, id)
  if (!of) return refused
  if (!of.appointments) return { code: noAppointmentsCodes.unavailable }
  if (!of.information.hours.some(({ morning, afternoon }) => morning || afternoon))
    return { code: noAppointmentsCodes.noOpeningHours }
  const [day = '', weekday] = asked.split('@')
  const view = dayView(context.world, of, day, Number(weekday), language)
  return view.s_list.length + view.m_list.length ? view : { code: noAppointmentsCodes.dayOff }
})

handle(LIST_appointmentswaiting, staff, ({ account: id, language }, context) => {
  const of = ownAccount(context, id)
  if (!of) return refused
  const { bookings, day: today } = context.world.appointments
  return rows(
    bookings
      .filter(item => item.account === id && !item.confirmed)
      .map(item => ({
        ...item,
        // Whoever wants to come today waits for an answer now.
        highlighted: item.day === today,
        confirmable: true,
        deletable: true,
        day: dateText(item.day, language),
      })),
  )
})

const ownBooking = (context: Context, id: string) => {
  const booking = context.world.appointments.bookings.find(item => item.id === id)
  return booking && ownAccount(context, booking.account) ? booking : undefined
}

handle(LIST_appointmentswaiting_active, staff, ({ id }, context) => {
  const booking = ownBooking(context, id)
  if (!booking) return failed
  const of = ownAccount(context, booking.account)
  if (of && !booking.confirmed) of.booked++
  booking.confirmed = true
  return changed
})

handle(LIST_appointmentswaiting_dell, staff, ({ id }, context) => {
  const booking = ownBooking(context, id)
  const { appointments } = context.world
  if (!booking || booking.confirmed) return failed
  appointments.bookings = appointments.bookings.filter(item => item !== booking)
  return changed
})

// ---- Comments ----

handle(LIST_comments, owner, ({ account: id }, context) =>
  ownAccount(context, id) ? rows(context.world.appointments.comments.filter(item => item.account === id)) : refused,
)

const ownComment = (context: Context, id: string, account: string) =>
  ownAccount(context, account) &&
  context.world.appointments.comments.find(item => item.id === id && item.account === account)

handle(LIST_comments_active, owner, ({ id, account }, context) => {
  const comment = ownComment(context, id, account)
  if (!comment) return failed
  comment.approved = true
  return changed
})

handle(LIST_comments_dell, owner, ({ id, account }, context) => {
  const comment = ownComment(context, id, account)
  const { appointments } = context.world
  if (!comment) return failed
  appointments.comments = appointments.comments.filter(item => item !== comment)
  return changed
})

// ---- Settings ----

handle(LIST_settings, owner, ({ account: id }, context) => {
  const of = ownAccount(context, id)
  if (!of) return refused
  return {
    infodata: {
      appointments: of.appointments,
      profile: of.profile,
      comments: String(context.world.appointments.comments.filter(({ account }) => account === id).length),
      likes: String(of.likes),
      appointmentVisits: String(of.appointmentVisits),
      profileVisits: String(of.profileVisits),
      booked: String(of.booked),
      minutes: of.minutes,
    },
  }
})

const features = { 1: 'appointments', 2: 'profile' } as const

handle(LIST_settings_Edite, owner, ({ account: id, value, feature }, context) => {
  const of = ownAccount(context, id)
  if (!of || (feature !== '1' && feature !== '2')) return failed
  of[features[feature]] = value
  return { ...changed, infodata: value }
})

handle(LIST_settings_Edite2, owner, ({ account: id, minutes }, context) => {
  const of = ownAccount(context, id)
  if (!of || !(Number(minutes) >= 5 && Number(minutes) <= 240)) return failed
  of.minutes = minutes
  return changed
})

// ---- The profile ----

handle(LIST_information, owner, ({ account: id }, context) => {
  const of = ownAccount(context, id)
  return of ? { infodata: of.information } : refused
})

for (const section of Object.values<Verb>(profileVerbs))
  handle(section, owner, ({ account: id, ...values }, context) => {
    const of = ownAccount(context, id)
    if (!of) return failed
    Object.assign(of.information, values)
    return changed
  })

// ---- Browsers, and the public page ----

handle(login_QR, staff, ({ user: person, account, appointments: id, name: user, code }, context) => {
  const { codes, browsers } = context.world.appointments
  const { asker } = context
  if (!ownAccount(context, id) || person !== asker.user.id || account !== asker.account.id) return refused
  if (!Object.hasOwn(codes, code)) return { code: browserLoginCodes.unknownCode }
  browsers.unshift({ id: newId(context.world), account: id, date: stamp(new Date()), user, ip: codes[code] ?? '' })
  delete codes[code]
  return { code: browserLoginCodes.loggedIn }
})

/** A code for a browser that wants to be let in. */
export const newLoginCode = ({ appointments }: World, ip: string) => {
  const code = randomUUID()
  appointments.codes[code] = ip
  return code
}

handle(LIST_connecteddevices, staff, ({ account: id }, context) =>
  ownAccount(context, id) ? rows(context.world.appointments.browsers.filter(({ account }) => account === id)) : refused,
)

handle(LIST_websitelink, owner, ({ account: id }, context) =>
  ownAccount(context, id) ? { infodata: `${context.host}/rendezvous/${id}` } : refused,
)

// ---- The terminal ----

terminalCommands.add(
  'appointment',
  '[name] – a patient asks the first practice for an appointment today',
  ({ world }, words) => {
    openDay(world)
    const { accounts, bookings, day } = world.appointments
    const of = accounts[0]
    if (!of) return 'There is no practice.'
    const { s_list, m_list } = dayView(world, of, day, new Date().getDay(), 'fr')
    const slot = [...s_list, ...m_list].find(({ booking }) => !booking)
    if (!slot) return 'The day is full.'
    const name = words.join(' ') || 'Karim Sebti'
    const { time } = slot
    const id = newId(world)
    bookings.push({ id, account: of.id, day, time, name, phone: '0661777888', reason: 'Contrôle', confirmed: false })
    return `${name} would like to come at ${time}.`
  },
)

terminalCommands.add('comment', '[text] – a patient says something about the first practice', ({ world }, words) => {
  const { accounts, comments } = world.appointments
  comments.unshift({
    id: newId(world),
    account: accounts[0]?.id ?? '',
    date: dateDaysAgo(),
    approved: false,
    author: 'Karim Sebti',
    words: words.join(' ') || 'Une équipe attentive, merci !',
  })
  return 'It waits for the practice.'
})

terminalCommands.add(
  'browser',
  'shows the QR code of a browser that wants to log in; so does /rendezvous/login',
  ({ world }) => terminalQr(newLoginCode(world, '127.0.0.1')),
)
