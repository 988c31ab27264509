// Handles the requests for device users, the people who share a phone: listing them, checking their PINs and registering new
// ones.
import type { ValuesOf } from '../src/core/wire/codec'
import {
  checkPinRequest,
  type DeviceUser,
  listPhoneUsersRequest,
  pinCodes,
  registerUserRequest,
  userListCodes,
  userRegisteredCode,
} from '../src/core/wire/deviceUsers'
import { unknownUserCode } from '../src/core/wire/responseCodes'
import { createUser, fullName, isUserRegisteredOnDevice, maskPin, newId, type User } from './people'
import { publicAccess, registerHandler } from './platform'
import type { World } from './world'

/** The rules for registering users, the wrong PINs that were entered, and the phones on which users may sign in. */
interface DeviceUserData {
  /** How the app asks for each field of a new user's profile: "0" hides the field, "1" makes it optional, and "2" required. */
  asked: Record<'perinom' | 'name' | 'datenaissance' | 'sex', string>
  /** The state of a new user: "1" for active, "0" if they have to be activated first. */
  newState: User['state']
  /**
   * The wrong PINs and codes that were entered, to limit guessing. Wrong PINs of a user are stored under the user's id. Other
   * guesses are stored under a description, such as "patients’ codes".
   */
  wrongPins: Record<string, { at: number; code: string }[]>
  /** For each user's id, the phones on which the user has entered or set their current PIN. */
  proved: Record<string, string[]>
  /** For each user's id, the phones that have listed the user because of a matching phone number or e-mail address. */
  shownOn: Record<string, string[]>
}

/** Creates the rules for registering users. No wrong PINs and no phones are recorded yet. */
export const sampleDeviceUsers = (): DeviceUserData => ({
  asked: { perinom: '2', name: '2', datenaissance: '0', sex: '0' },
  newState: '1',
  wrongPins: {},
  proved: {},
  shownOn: {},
})

// ---- Limits for wrong PINs and codes ----

// There are several counters for wrong codes. The name of a counter is a user's id, or a description such as "patients’ codes".

const maxWrongCodesPerUser = 5
/**
 * The limit for all users together. A limit for each user isn't enough, because anybody could avoid it by registering again.
 */
const maxWrongCodesOfAllUsers = 20
const hourMs = 3_600_000
/**
 * Once all users together have reached their limit, each wrong code locks everybody out for this time. The lock is short,
 * because it also affects users who know their code.
 */
const lockMs = 60_000

/** Returns the wrong codes that this counter has recorded within the last hour. */
const wrongCodesOfLastHour = ({ deviceUsers: { wrongPins } }: World, counterName: string) =>
  (wrongPins[counterName] ?? []).filter(({ at }) => at > Date.now() - hourMs)

/** True after five wrong codes within an hour. Even the right code is refused then. */
export const hasTooManyWrongCodes = (world: World, counterName: string): boolean =>
  wrongCodesOfLastHour(world, counterName).length >= maxWrongCodesPerUser

/** True while everybody is locked out, because all users together have entered too many wrong codes. */
export const mustWaitAfterWrongCodes = (world: World, sharedCounterName: string): boolean => {
  const wrongCodes = wrongCodesOfLastHour(world, sharedCounterName)
  if (wrongCodes.length < maxWrongCodesOfAllUsers) return false
  const lastWrongCode = wrongCodes.at(-1)!
  return lastWrongCode.at > Date.now() - lockMs
}

/** Records a wrong code, and deletes the counter's codes that are older than an hour. */
const addWrongCode = (world: World, counterName: string, code: string) => {
  world.deviceUsers.wrongPins[counterName] = [...wrongCodesOfLastHour(world, counterName), { at: Date.now(), code }]
}

/** Adds a wrong code to these counters. The same code only counts once, because the app may repeat the request. */
export const recordWrongCode = (world: World, code: string, ...counterNames: string[]): void => {
  for (const counterName of counterNames) {
    const isCounted = wrongCodesOfLastHour(world, counterName).some(wrongCode => wrongCode.code === code)
    if (!isCounted) addWrongCode(world, counterName, code)
  }
}

// ---- The users of a phone ----

/** The values that describe the phone in a request: its id, phone number and e-mail address. */
type Phone = Omit<ValuesOf<typeof listPhoneUsersRequest.requestFields>, 'language'>

/** Returns a phone number or an e-mail address, or '' if the user hasn't verified it. */
const verifiedContact = ({ contact, state }: Phone['phone']) => (state === 'ON' ? contact : '')

/** Lists the users who registered on a phone, those with its phone number, and those with its e-mail address. */
const usersOfPhone = ({ users }: World, { device, phone, mail }: Phone) => {
  const phoneNumber = verifiedContact(phone)
  const mailAddress = verifiedContact(mail)
  const registered = users.filter(user => isUserRegisteredOnDevice(user, device))
  const withNumber = users.filter(user => phoneNumber !== '' && user.phone === phoneNumber)
  const withAddress = users.filter(user => mailAddress !== '' && user.mail === mailAddress)
  return {
    ListCompte_IMIE: registered,
    // Users who belong in several lists only appear in the first one.
    ListCompte_Telephonne: withNumber.filter(user => !registered.includes(user)),
    ListCompte_Mail: withAddress.filter(user => !registered.includes(user) && !withNumber.includes(user)),
  }
}

/** Returns a user's entry for the phone's list of users, with stars in place of the PIN. */
const toDeviceUser = (user: User): DeviceUser => ({
  id: user.id,
  created: user.created,
  name: fullName(user),
  pin: maskPin(user.pin),
  avatar: user.avatar,
  token: user.token,
  ActiveCompte: user.state,
  Login_hide: user.hidden,
})

/** Adds a phone to the end of a list. If the list already contains the phone, moves it to the end. */
const addDevice = (devices: string[] | undefined, device: string) => [
  ...(devices ?? []).filter(item => item !== device),
  device,
]

// Lists the users of a phone.
registerHandler(listPhoneUsersRequest, publicAccess, (phone, { world }) => {
  const { ListCompte_IMIE, ListCompte_Telephonne, ListCompte_Mail } = usersOfPhone(world, phone)
  const { shownOn: devicesWithContact, asked: registrationFields } = world.deviceUsers
  // Remember that these users have appeared on this phone, because users without a PIN may then sign in on it.
  for (const { id } of [...ListCompte_Telephonne, ...ListCompte_Mail])
    devicesWithContact[id] = addDevice(devicesWithContact[id], phone.device)

  const hasContact = verifiedContact(phone.phone) || verifiedContact(phone.mail)
  const isFound = ListCompte_IMIE.length + ListCompte_Telephonne.length + ListCompte_Mail.length > 0
  const codeOnPhone = isFound ? userListCodes.foundOnPhone : userListCodes.noneOnPhone
  const codeForContact = isFound ? userListCodes.foundForContact : userListCodes.noneForContact
  return {
    code: hasContact ? codeForContact : codeOnPhone,
    ListCompte_IMIE: ListCompte_IMIE.map(toDeviceUser),
    ListCompte_Telephonne: ListCompte_Telephonne.map(toDeviceUser),
    ListCompte_Mail: ListCompte_Mail.map(toDeviceUser),
    BlackListIMIE: world.startup.blockedDevices.includes(phone.device) ? 'y' : 'n',
    COMPTEUSERINFOPRINCIPE: registrationFields,
  }
})

// Checks the PIN that was entered for a user of the phone.
registerHandler(checkPinRequest, publicAccess, ({ user: id, pin, ...phone }, { world }) => {
  const { wrongPins, proved: devicesWithPin } = world.deviceUsers
  const phoneUsers = Object.values(usersOfPhone(world, phone)).flat()
  const guests = world.users.filter(({ id }) => id === world.startup.guest.user)
  const user = [...phoneUsers, ...guests].find(user => user.id === id)
  if (!user) return { code: unknownUserCode, wait: '0' }

  // To find a hidden user, the app tries the typed PIN on each hidden user of the phone. If the PIN is right for one of them,
  // the failed tries on the others don't count as wrong PINs, but have their own limit against guessing.
  const isSearch = user.hidden && phoneUsers.some(other => other.hidden && other !== user && other.pin === pin)
  const searchCounter = `search for ${id}`
  if (hasTooManyWrongCodes(world, id) || (isSearch && hasTooManyWrongCodes(world, searchCounter)))
    return { code: pinCodes.locked, wait: '1' }

  if (user.pin === pin) {
    delete wrongPins[id]
    devicesWithPin[id] = addDevice(devicesWithPin[id], phone.device)
    return { code: pinCodes.correct }
  }
  if (isSearch) recordWrongCode(world, pin, searchCounter)
  else addWrongCode(world, id, pin)
  return { code: pinCodes.wrong }
})

// Registers a new user. They can sign in on this phone at once, because they have just entered their PIN there.
registerHandler(
  registerUserRequest,
  publicAccess,
  ({ device, phone, mail, perinom, name, datenaissance, pin, sex, city, district, position }, { world }) => {
    const id = newId(world)
    const { newState: state, proved: devicesWithPin } = world.deviceUsers
    const { day, month, year } = datenaissance
    world.users.push(
      createUser({
        id,
        firstName: perinom,
        name,
        birth: [day, month, year],
        sex,
        city,
        district,
        pin,
        state,
        devices: [device],
        phone: verifiedContact(phone),
        mail: verifiedContact(mail),
        position,
      }),
    )
    devicesWithPin[id] = [device]
    return { code: userRegisteredCode, user: { id, ActiveCompte: state } }
  },
)
