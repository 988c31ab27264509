// The users of a phone, which several people can share: listing them, registering new ones, and checking the PIN with
// which a user signs in.
import type { ValuesOf } from '../../src/core/wire/codec'
import {
  checkPinRequest,
  type DeviceUser,
  listPhoneUsersRequest,
  pinCodes,
  registerUserRequest,
  userListCodes,
  userRegisteredCode,
} from '../../src/core/wire/deviceUsers'
import { type Activation, activation } from '../../src/core/wire/enteredAccount'
import { unknownUserCode } from '../../src/core/wire/responseCodes'
import { newId, publicAccess, registerHandler } from '../handlers'
import { createUser, fullName, guestId, isUserRegisteredOnDevice, maskPin, type User } from '../people'
import type { World } from '../world'
import { hasTooManyWrongCodes, recordWrongCode } from '../wrongCodes'

interface DeviceUserData {
  /** How the app asks for each field of a new user's profile: "0" hides the field, "1" makes it optional, and "2" required. */
  profileRequirements: Record<'firstName' | 'name' | 'birthDate' | 'sex', string>
  /** The state of a new user. */
  newState: Activation
  /** For each user's id, the phones on which the user has entered or set their current PIN. */
  devicesWithPin: Record<string, string[]>
  /**
   * For each user's id, the phones that have listed the user because of a matching phone number or e-mail address. Users without
   * a PIN can sign in on these phones.
   */
  shownOn: Record<string, string[]>
}

export const sampleDeviceUsers = (): DeviceUserData => ({
  profileRequirements: { firstName: '2', name: '2', birthDate: '0', sex: '0' },
  newState: activation.active,
  devicesWithPin: {},
  shownOn: {},
})

/** The values that describe a phone in requests: its id (`device`), phone number (`phone`) and e-mail address (`mail`). */
type PhoneValues = Omit<ValuesOf<typeof listPhoneUsersRequest.requestFields>, 'language'>

/** Returns a phone number or an e-mail address, but only if the user has verified it. */
const verifiedContact = ({ contact, isVerified }: PhoneValues['phone']) => (isVerified ? contact : '')

const findUsersOfPhone = ({ users }: World, { device, phone, mail }: PhoneValues) => {
  const phoneNumber = verifiedContact(phone)
  const mailAddress = verifiedContact(mail)
  const usersOnPhone = users.filter(user => isUserRegisteredOnDevice(user, device))
  const withNumber = users.filter(user => phoneNumber !== '' && user.phone === phoneNumber)
  const withAddress = users.filter(user => mailAddress !== '' && user.mail === mailAddress)
  return {
    usersOnPhone,
    // Users who belong in several lists only appear in the first one.
    usersWithNumber: withNumber.filter(user => !usersOnPhone.includes(user)),
    usersWithMail: withAddress.filter(user => !usersOnPhone.includes(user) && !withNumber.includes(user)),
  }
}

const toDeviceUser = (user: User): DeviceUser => ({
  id: user.id,
  created: user.created,
  name: fullName(user),
  pin: maskPin(user.pin),
  avatar: user.avatar,
  token: user.token,
  state: user.state,
  hidden: user.hidden,
})

const addDevice = (devices: string[] = [], device: string) => [...new Set([...devices, device])]

registerHandler(listPhoneUsersRequest, publicAccess, ({ device, phone, mail }, { world }) => {
  const { usersOnPhone, usersWithNumber, usersWithMail } = findUsersOfPhone(world, { device, phone, mail })
  const { shownOn, profileRequirements } = world.deviceUsers
  for (const { id } of [...usersWithNumber, ...usersWithMail]) shownOn[id] = addDevice(shownOn[id], device)

  const hasContact = verifiedContact(phone) || verifiedContact(mail)
  const isFound = usersOnPhone.length + usersWithNumber.length + usersWithMail.length > 0
  const codeOnPhone = isFound ? userListCodes.foundOnPhone : userListCodes.noneOnPhone
  const codeForContact = isFound ? userListCodes.foundForContact : userListCodes.noneForContact
  return {
    code: hasContact ? codeForContact : codeOnPhone,
    usersOnPhone: usersOnPhone.map(toDeviceUser),
    usersWithNumber: usersWithNumber.map(toDeviceUser),
    usersWithMail: usersWithMail.map(toDeviceUser),
    isPhoneBlocked: world.installation.blockedDevices.includes(device),
    requirements: profileRequirements,
  }
})

registerHandler(
  registerUserRequest,
  publicAccess,
  ({ device, phone, mail, firstName, name, birthDate, pin, sex, city, district, position }, { world }) => {
    const id = newId(world)
    const { newState: state, devicesWithPin } = world.deviceUsers
    const { day, month, year } = birthDate
    world.users.push(
      createUser({
        id,
        firstName,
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
    // New users can sign in on this phone at once, because they have just entered their PIN there.
    devicesWithPin[id] = [device]
    return { code: userRegisteredCode, user: { id, state } }
  },
)

registerHandler(checkPinRequest, publicAccess, ({ user: id, pin, ...phoneValues }, { world }) => {
  const { devicesWithPin } = world.deviceUsers
  const usersOfPhone = Object.values(findUsersOfPhone(world, phoneValues)).flat()
  const user = world.users.find(user => user.id === id && (id === guestId || usersOfPhone.includes(user)))
  if (!user) return { code: unknownUserCode, wait: '0' }

  if (hasTooManyWrongCodes(world, id)) return { code: pinCodes.locked, wait: '1' }
  if (user.pin === pin) {
    delete world.wrongCodes[id]
    devicesWithPin[id] = addDevice(devicesWithPin[id], phoneValues.device)
    return { code: pinCodes.correct }
  }
  // To find a hidden user by their PIN, the app tries it on each hidden user of the phone. This mustn't lock the others.
  const isPinOfHiddenUser = usersOfPhone.some(other => other.hidden && other.pin === pin)
  if (!isPinOfHiddenUser) recordWrongCode(world, id, pin)
  return { code: pinCodes.wrong }
})
