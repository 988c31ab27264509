// The verbs by which device users are found, registered and recognised.

import type { ValuesOf } from '../src/core/wire/codec'
import {
  CompteUser_list,
  CompteUser_NewInscription,
  CompteUser_VerificationPIN,
  type DeviceUser,
  pinCodes,
  userListCodes,
  userRegisteredCode,
} from '../src/core/wire/deviceUsers'
import { unknownUserCode } from '../src/core/wire/responseCodes'
import { fullName, newId, newUser, type User } from './people'
import { handle, publicAccess } from './platform'
import type { World } from './world'

export const sampleDeviceUsers = () => ({
  /** "2" for what a new person must fill in. */
  asked: { perinom: '2', name: '2', datenaissance: '0', sex: '0' },
  /** The state in which a new person starts. */
  newState: '1' as User['state'],
  /** Wrong PINs and codes, by what they count for: a person, or what somebody looks for. */
  wrongPins: {} as Record<string, { at: number; code: string }[]>,
  /** The phones on which each person typed or set the PIN that they have now. */
  proved: {} as Record<string, string[]>,
  /** Further phones that were shown a person, because they have the person's number or address. */
  shownOn: {} as Record<string, string[]>,
})

// ---- Codes that somebody guesses ----

/** So many within an hour lock what they were tried on until the hour is over. */
const mostGuesses = 5
const hour = 3_600_000
const minute = 60_000

const recentGuesses = ({ deviceUsers: { wrongPins } }: World, on: string) =>
  (wrongPins[on] ?? []).filter(({ at }) => at > Date.now() - hour)

export const isLocked = (world: World, on: string) => recentGuesses(world, on).length >= mostGuesses

/** Whoever registers anew may guess anew. So after many by anybody each further one makes all wait, but never for long. */
export const isThrottled = (world: World, on: string) => {
  const guesses = recentGuesses(world, on)
  return guesses.length >= 4 * mostGuesses && guesses.at(-1)!.at > Date.now() - minute
}

const countGuess = (world: World, on: string, code: string) => {
  world.deviceUsers.wrongPins[on] = [...recentGuesses(world, on), { at: Date.now(), code }]
}

/** Counts where the same code may well come again. */
export const countDistinctGuess = (world: World, code: string, ...on: string[]) => {
  for (const one of on) if (!recentGuesses(world, one).some(guess => guess.code === code)) countGuess(world, one, code)
}

type Phone = Omit<ValuesOf<typeof CompteUser_list.requestFields>, 'language'>

/** A number or an address counts once it was proved. */
const proved = ({ contact, state }: Phone['phone']) => (state === 'ON' ? contact : '')

/** The people whom a phone may see, each once: those who registered on it, then whoever has its number or address. */
const peopleOf = ({ users }: World, { device, phone, mail }: Phone) => {
  const registered = users.filter(({ devices }) => devices.includes(device) || devices.includes('*'))
  const others = users.filter(user => !registered.includes(user))
  const number = proved(phone)
  const address = proved(mail)
  const byNumber = number ? others.filter(user => user.phone === number) : []
  return {
    ListCompte_IMIE: registered,
    ListCompte_Telephonne: byNumber,
    ListCompte_Mail: address ? others.filter(user => user.mail === address && !byNumber.includes(user)) : [],
  }
}

const shown = (user: User): DeviceUser => ({
  id: user.id,
  created: user.created,
  name: fullName(user),
  ActiveCompte: user.state,
  pin: user.pin && '******',
  avatar: user.avatar,
  token: user.token,
  Login_hide: user.hidden,
})

handle(CompteUser_list, publicAccess, (phone, { world }) => {
  const { ListCompte_IMIE, ListCompte_Telephonne, ListCompte_Mail } = peopleOf(world, phone)
  const { shownOn } = world.deviceUsers
  for (const { id } of [...ListCompte_Telephonne, ...ListCompte_Mail])
    shownOn[id] = [...(shownOn[id] ?? []).filter(device => device !== phone.device), phone.device]
  const searched = proved(phone.phone) || proved(phone.mail)
  const found = ListCompte_IMIE.length + ListCompte_Telephonne.length + ListCompte_Mail.length > 0
  const codeOnPhone = found ? userListCodes.foundOnPhone : userListCodes.noneOnPhone
  const codeForContact = found ? userListCodes.foundForContact : userListCodes.noneForContact
  return {
    code: searched ? codeForContact : codeOnPhone,
    ListCompte_IMIE: ListCompte_IMIE.map(shown),
    ListCompte_Telephonne: ListCompte_Telephonne.map(shown),
    ListCompte_Mail: ListCompte_Mail.map(shown),
    BlackListIMIE: world.startup.blockedDevices.includes(phone.device) ? 'y' : 'n',
    COMPTEUSERINFOPRINCIPE: world.deviceUsers.asked,
  }
})

handle(CompteUser_VerificationPIN, publicAccess, ({ user: id, pin, ...phone }, { world }) => {
  const { wrongPins, proved } = world.deviceUsers
  const people = Object.values(peopleOf(world, phone)).flat()
  const user = [...people, ...world.users.filter(({ id }) => id === world.startup.guest.user)].find(
    user => user.id === id,
  )
  if (!user) return { code: unknownUserCode, wait: '0' }
  // Whoever looks for their hidden account has their PIN tried on the others too, which must not lock those.
  const isSearch = user.hidden && people.some(other => other.hidden && other !== user && other.pin === pin)
  const search = `search for ${id}`
  if (isLocked(world, id) || (isSearch && isLocked(world, search))) return { code: pinCodes.locked, wait: '1' }
  if (user.pin === pin) {
    delete wrongPins[id]
    proved[id] = [...(proved[id] ?? []).filter(device => device !== phone.device), phone.device]
    return { code: pinCodes.correct }
  }
  if (isSearch) countDistinctGuess(world, pin, search)
  else countGuess(world, id, pin)
  return { code: pinCodes.wrong }
})

handle(
  CompteUser_NewInscription,
  publicAccess,
  ({ device, phone, mail, perinom, name, datenaissance, pin, sex, city, district, position }, { world }) => {
    const id = newId(world)
    const { newState: state } = world.deviceUsers
    const { day, month, year } = datenaissance
    world.users.push(
      newUser({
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
        phone: proved(phone),
        mail: proved(mail),
        position,
      }),
    )
    world.deviceUsers.proved[id] = [device]
    return { code: userRegisteredCode, user: { id, ActiveCompte: state } }
  },
)
