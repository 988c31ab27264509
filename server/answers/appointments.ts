// The appointment service. Each practice can have an account with bookings (see `bookings.ts`), patients' comments, a public page
// and a list of logged-in browsers.
import { randomUUID } from 'node:crypto'
import {
  appointmentAccountCodes,
  approveCommentRequest,
  browserLoginCodes,
  changeAppointmentLengthRequest,
  deleteCommentRequest,
  featureNumbers,
  fetchAppointmentAccountRequest,
  fetchAppointmentSettingsRequest,
  fetchPublicPageAddressRequest,
  linkAccountCodes,
  linkAppointmentAccountRequest,
  listCommentsRequest,
  listSignedInBrowsersRequest,
  signInBrowserRequest,
  switchFeatureOnOrOffRequest,
} from '../../src/core/wire/appointments'
import { fetchPracticeProfileRequest, practiceProfileRequests } from '../../src/core/wire/practiceProfile'
import type { Verb } from '../../src/core/wire/verb'
import { cityName } from '../countries'
import { formatDate, formatDateTime } from '../dates'
import { changedResponse, newId, notAllowedResponse, registerHandler, writeFailedResponse } from '../handlers'
import { isAdmin, type Member } from '../requesters'
import { terminalCommands, terminalQrCode } from '../terminal'
import type { World } from '../world'
import { createAppointmentAccount, findOwnAccount, isStaff, rowsResponse } from './appointmentAccounts'
import { refreshSampleBookings } from './bookings'

/** Only the practice's administrator can manage the comments, the public page and the settings. */
const isPracticeAdmin = (requester: Member) => isStaff(requester) && isAdmin(requester)

// ---- The link between a practice and its account ----

const linkableAccounts = ({ appointments }: World, practiceName: string) =>
  appointments.accounts.filter(({ owner, name }) => !owner && name.toLowerCase() === practiceName.toLowerCase())

// If the practice has no account yet, the response contains the existing accounts from which it can select its own.
registerHandler(fetchAppointmentAccountRequest, isStaff, ({ practiceId, name: practiceName }, { world, requester }) => {
  refreshSampleBookings(world)
  if (practiceId !== requester.account.id) return notAllowedResponse
  const { accounts, bookings, comments, browsers } = world.appointments
  const account = accounts.find(({ owner }) => owner === practiceId)
  if (!account) {
    const candidates = linkableAccounts(world, practiceName).map(({ id, name, city, district }) => ({
      id,
      name,
      city: cityName(world, city),
      district,
    }))
    return { code: appointmentAccountCodes.notLinked, content: candidates }
  }
  const countOf = (items: { account: string }[]) => String(items.filter(item => item.account === account.id).length)
  return {
    code: appointmentAccountCodes.linked,
    counts: {
      appointmentlist: countOf(bookings.filter(({ confirmed }) => confirmed)),
      appointmentswaiting: countOf(bookings.filter(({ confirmed }) => !confirmed)),
      comments: countOf(comments),
      connecteddevices: countOf(browsers),
    },
    account: account.id,
  }
})

registerHandler(
  linkAppointmentAccountRequest,
  isPracticeAdmin,
  ({ practiceId, serviceAccountId, ...values }, { world, requester }) => {
    const { accounts } = world.appointments
    if (practiceId !== requester.account.id) return { code: linkAccountCodes.failed }
    if (serviceAccountId === 'new') {
      const { name, kind, city } = values
      const { district } = requester.account
      accounts.push(createAppointmentAccount({ id: newId(world), name, kind, city, district, owner: practiceId }))
      return { code: linkAccountCodes.linked }
    }
    const account = linkableAccounts(world, requester.account.name).find(({ id }) => id === serviceAccountId)
    if (!account) return { code: linkAccountCodes.failed }
    account.owner = practiceId
    return { code: linkAccountCodes.linked }
  },
)

// ---- Comments ----

registerHandler(listCommentsRequest, isPracticeAdmin, ({ account: id }, context) => {
  if (!findOwnAccount(context, id)) return notAllowedResponse
  return rowsResponse(context.world.appointments.comments.filter(comment => comment.account === id))
})

// Approved comments appear on the public page.
registerHandler(approveCommentRequest, isPracticeAdmin, ({ id, account }, context) => {
  const comment = context.world.appointments.comments.find(item => item.id === id && item.account === account)
  if (!comment || !findOwnAccount(context, account)) return writeFailedResponse
  comment.approved = true
  return changedResponse
})

registerHandler(deleteCommentRequest, isPracticeAdmin, ({ id, account }, context) => {
  if (!findOwnAccount(context, account)) return writeFailedResponse
  const { appointments } = context.world
  appointments.comments = appointments.comments.filter(item => item.id !== id || item.account !== account)
  return changedResponse
})

// ---- Settings ----

registerHandler(fetchAppointmentSettingsRequest, isPracticeAdmin, ({ account: id }, context) => {
  const account = findOwnAccount(context, id)
  if (!account) return notAllowedResponse
  return {
    content: {
      appointments: account.acceptsAppointments,
      profile: account.isProfilePublished,
      comments: String(context.world.appointments.comments.filter(comment => comment.account === id).length),
      likes: String(account.likes),
      appointmentVisits: String(account.appointmentVisits),
      profileVisits: String(account.profileVisits),
      booked: String(account.booked),
      minutes: account.minutes,
    },
  }
})

registerHandler(switchFeatureOnOrOffRequest, isPracticeAdmin, ({ account: id, value, feature }, context) => {
  const account = findOwnAccount(context, id)
  if (!account) return writeFailedResponse
  if (feature === featureNumbers.appointments) account.acceptsAppointments = value
  else if (feature === featureNumbers.profile) account.isProfilePublished = value
  else return writeFailedResponse
  return { ...changedResponse, content: value }
})

registerHandler(changeAppointmentLengthRequest, isPracticeAdmin, ({ account: id, minutes }, context) => {
  const account = findOwnAccount(context, id)
  const isValidLength = Number(minutes) >= 5 && Number(minutes) <= 4 * 60
  if (!account || !isValidLength) return writeFailedResponse
  account.minutes = minutes
  return changedResponse
})

// ---- The public page ----

registerHandler(fetchPracticeProfileRequest, isPracticeAdmin, ({ account: id }, context) => {
  const account = findOwnAccount(context, id)
  return account ? { content: account.information } : notAllowedResponse
})

// Each section of the public page has its own request, which contains the fields to change.
for (const verb of Object.values<Verb>(practiceProfileRequests))
  registerHandler(verb, isPracticeAdmin, ({ account: id, ...values }, context) => {
    const account = findOwnAccount(context, id)
    if (!account) return writeFailedResponse
    Object.assign(account.information, values)
    return changedResponse
  })

registerHandler(fetchPublicPageAddressRequest, isPracticeAdmin, ({ account: id }, context) =>
  findOwnAccount(context, id) ? { content: `${context.host}/rendezvous/${id}` } : notAllowedResponse,
)

// ---- Browsers ----

/** A browser displays the code. Scanning it with the app logs the browser in. */
export const createBrowserLoginCode = ({ appointments }: World, browserIp: string): string => {
  const code = randomUUID()
  appointments.codes[code] = browserIp
  return code
}

registerHandler(signInBrowserRequest, isStaff, ({ user: userId, practiceId, account: id, name, code }, context) => {
  const { world, requester } = context
  const { codes, browsers } = world.appointments
  const isOwnRequest = userId === requester.user.id && practiceId === requester.account.id
  if (!isOwnRequest || !findOwnAccount(context, id)) return notAllowedResponse
  // The browser may already be logged in, because the app repeats the request if the response was lost.
  if (browsers.some(browser => browser.id === code && browser.account === id))
    return { code: browserLoginCodes.loggedIn }
  if (!Object.hasOwn(codes, code)) return { code: browserLoginCodes.unknownCode }
  browsers.unshift({ id: code, account: id, date: formatDateTime(new Date()), user: name, ip: codes[code] ?? '' })
  delete codes[code]
  return { code: browserLoginCodes.loggedIn }
})

registerHandler(listSignedInBrowsersRequest, isStaff, ({ account: id }, context) => {
  if (!findOwnAccount(context, id)) return notAllowedResponse
  return rowsResponse(context.world.appointments.browsers.filter(({ account }) => account === id))
})

// ---- The terminal ----

terminalCommands.add('comment [text]', 'a patient comments on the first practice', ({ world }, words) => {
  const { accounts, comments } = world.appointments
  comments.unshift({
    id: newId(world),
    account: accounts[0]?.id ?? '',
    date: formatDate(new Date()),
    approved: false,
    author: 'Karim Sebti',
    words: words.join(' ') || 'Une équipe attentive, merci !',
  })
  return 'The comment waits for the approval of the practice.'
})

terminalCommands.add('browser', 'shows the QR code of a browser that wants to log in', ({ world }) =>
  terminalQrCode(createBrowserLoginCode(world, '127.0.0.1')),
)
