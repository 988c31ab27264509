// Checks the PIN with which a user signs in on a phone.
import { checkPinRequest, pinCodes } from '../../src/core/wire/deviceUsers'
import { unknownUserCode } from '../../src/core/wire/responseCodes'
import { publicAccess, registerHandler } from '../handlers'
import { guestId, type User } from '../people'
import { hasTooManyWrongCodes, recordWrongCode } from '../wrongCodes'
import { addDevice, findUsersOfPhone } from './deviceUsers'

/**
 * Returns the name of the counter that limits guessing. Hidden users only type their PIN, so the app tries it on each hidden user
 * of the phone: Omar's PIN, for example, also on Salma. Such a try mustn't lock Salma out, so it doesn't count as a wrong PIN of
 * hers, but has a counter of its own.
 */
const counterForPin = (pin: string, user: User, usersOfPhone: User[]) => {
  const isPinOfOtherHiddenUser = usersOfPhone.some(other => other.hidden && other !== user && other.pin === pin)
  return user.hidden && isPinOfOtherHiddenUser ? `search for ${user.id}` : user.id
}

registerHandler(checkPinRequest, publicAccess, ({ user: id, pin, ...phoneValues }, { world }) => {
  const { devicesWithPin } = world.deviceUsers
  const usersOfPhone = Object.values(findUsersOfPhone(world, phoneValues)).flat()
  const user = world.users.find(user => user.id === id && (id === guestId || usersOfPhone.includes(user)))
  if (!user) return { code: unknownUserCode, wait: '0' }

  const counterName = counterForPin(pin, user, usersOfPhone)
  if (hasTooManyWrongCodes(world, id) || hasTooManyWrongCodes(world, counterName))
    return { code: pinCodes.locked, wait: '1' }

  if (user.pin === pin) {
    delete world.wrongCodes[id]
    devicesWithPin[id] = addDevice(devicesWithPin[id], phoneValues.device)
    return { code: pinCodes.correct }
  }
  recordWrongCode(world, pin, counterName)
  return { code: pinCodes.wrong }
})
