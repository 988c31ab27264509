// The settings of users and their accounts, and the staff of an account.
import { encodeHeldRights, readHeldRights } from '../../src/core/wire/heldRights'
import { nothingFoundCode, unknownUserCode } from '../../src/core/wire/responseCodes'
import { rightsLayoutFor } from '../../src/core/wire/rightsLayouts'
import {
  changeAccountIconRequest,
  changeAccountInfoRequest,
  changeAccountLogoRequest,
  changeAccountPositionRequest,
  changePersonalInfoRequest,
  changePinRequest,
  changeStaffRightsRequest,
  changeUserPictureRequest,
  createOrCheckInvitationRequest,
  fetchAccountInfoRequest,
  fetchAccountPicturesRequest,
  fetchPersonalInfoRequest,
  fetchStaffRightsRequest,
  fetchUserContactInfoRequest,
  fetchUserVisibilityRequest,
  listStaffRequest,
  removeStaffMemberRequest,
  settingsFoundCode,
  showOrHideUserRequest,
  staffAccessChangedCode,
  staffDeletedCode,
  staffGoneCode,
  staffInvitationCodes,
  switchStaffAccessRequest,
  transferAccountRequest,
  wrongCurrentPinCode,
} from '../../src/core/wire/settings'
import { cityName } from '../countries'
import {
  type Context,
  changedResponse,
  doneResponse,
  newId,
  nothingToDoResponse,
  refusedResponse,
  registerHandler,
  writeFailedResponse,
} from '../handlers'
import { fullName, isActive } from '../people'
import { allowAnyMember, isAdmin, type Member } from '../requesters'
import { uploadedPictureUrl } from '../web/uploads'
import type { World } from '../world'
import { hasTooManyWrongCodes, recordWrongCode } from '../wrongCodes'
import { addStaffInvitation } from './accounts'
import { summarizeAccount } from './signIn'

// ---- The user ----

registerHandler(fetchPersonalInfoRequest, allowAnyMember, (_, { world, requester }) => {
  const { user } = requester
  const { id, firstName, name, sex, district, avatar } = user
  const [day, month, year] = user.birth
  const city = cityName(world, user.city)
  return { code: settingsFoundCode, record: { id, firstName, name, sex, city, district, avatar, day, month, year } }
})

registerHandler(changePersonalInfoRequest, allowAnyMember, ({ person }, { requester }) => {
  const { id, firstName, name, district, sex, day, month, year } = person
  if (requester.user.id !== id) return writeFailedResponse
  Object.assign(requester.user, { firstName, name, district, sex, birth: [day, month, year] })
  return changedResponse
})

registerHandler(changeUserPictureRequest, allowAnyMember, ({ picture }, { requester }) => {
  const url = uploadedPictureUrl(picture)
  if (requester.user.id !== picture.id || !url) return refusedResponse
  requester.user.avatar = url
  return doneResponse
})

registerHandler(changePinRequest, allowAnyMember, ({ pins }, { world, requester }) => {
  const { user, session } = requester
  const { devicesWithPin } = world.deviceUsers
  const wrongPinResponse = { code: wrongCurrentPinCode }
  // After too many wrong PINs, even the right one is refused.
  if (hasTooManyWrongCodes(world, user.id)) return wrongPinResponse
  if (user.pin && user.pin !== pins.current) {
    recordWrongCode(world, user.id, pins.current)
    return wrongPinResponse
  }
  if (!/^\d{6}$/.test(pins.next)) return writeFailedResponse

  delete world.wrongCodes[user.id]
  user.pin = pins.next
  // All other phones are signed out, because somebody may have used the old PIN there.
  user.sessions = [session]
  devicesWithPin[user.id] = [session.device]
  return changedResponse
})

registerHandler(fetchUserVisibilityRequest, allowAnyMember, (_, { requester }) => ({
  hidden: requester.user.hidden,
}))

// Only users with a PIN can be hidden, because typing the PIN is the only way to find a hidden user.
registerHandler(showOrHideUserRequest, allowAnyMember, ({ hidden }, { requester }) => {
  const { user } = requester
  if (hidden && !user.pin) return writeFailedResponse
  user.hidden = hidden
  return { ...changedResponse, hidden }
})

// The platform only stores verified phone numbers and e-mail addresses.
registerHandler(fetchUserContactInfoRequest, allowAnyMember, (_, { requester }) => {
  const { mail, phone } = requester.user
  return { code: settingsFoundCode, record: { mail, mailProved: mail !== '', phone, phoneProved: phone !== '' } }
})

// ---- The account ----

registerHandler(fetchAccountInfoRequest, isAdmin, (_, { world, requester }) => {
  const { account } = requester
  const { id, name, kind, district, position } = account
  const [phone = '', whatsapp = ''] = account.phones
  const city = cityName(world, account.city)
  return { code: settingsFoundCode, record: { id, name, kind, phone, whatsapp, city, district, position } }
})

registerHandler(changeAccountInfoRequest, isAdmin, ({ account: { id, phone, whatsapp, district } }, { requester }) => {
  if (requester.account.id !== id) return writeFailedResponse
  Object.assign(requester.account, { phones: [phone, whatsapp], district })
  return changedResponse
})

// A position is like "33.5731,-7.5898".
registerHandler(changeAccountPositionRequest, isAdmin, ({ place: { id, position } }, { requester }) => {
  const isPosition = /^-?\d+(\.\d+)?,-?\d+(\.\d+)?$/.test(position)
  if (requester.account.id !== id || !isPosition) return writeFailedResponse
  requester.account.position = position
  return changedResponse
})

registerHandler(fetchAccountPicturesRequest, isAdmin, (_, { requester }) => {
  const { id, icon, logo } = summarizeAccount(requester.account)
  return { record: { account: id, icon, logo } }
})

for (const [verb, field] of [
  [changeAccountIconRequest, 'icon'],
  [changeAccountLogoRequest, 'logo'],
] as const)
  registerHandler(verb, isAdmin, ({ picture }, { requester }) => {
    const url = uploadedPictureUrl(picture)
    if (requester.account.id !== picture.id || !url) return refusedResponse
    requester.account[field] = url
    return doneResponse
  })

// Transfers the account to the active user with this phone number, or to the last registered one if several have it. The
// previous administrator loses access, and staff invitations that are still open become invalid.
registerHandler(transferAccountRequest, isAdmin, ({ phone }, { world, requester }) => {
  const { account } = requester
  const newAdmin = world.users
    .filter(user => isActive(user) && user !== requester.user && phone !== '' && user.phone === phone)
    .at(-1)
  if (!newAdmin) return writeFailedResponse
  // If the new administrator was on the staff, delete their old link, because they take over the previous administrator's link.
  world.links = world.links.filter(link => link.account !== account.id || link.user !== newAdmin.id)
  requester.link.user = newAdmin.id
  const { signIn } = world
  signIn.staffInvitations = signIn.staffInvitations.filter(({ account: id, member }) => id !== account.id || member)
  account.token = `c${newId(world)}`
  return changedResponse
})

// ---- The staff of the account ----

const canManageStaff = (requester: Member) => isAdmin(requester) && !requester.isGuest

const staffLinksOf = ({ links }: World, { account }: Member) =>
  links.filter(link => link.account === account.id && link.role === 'user')

/** If the request also contains a user id, the link has to belong to this user. */
const findStaffLink = ({ world, requester }: Context, linkId: string, userId?: string) =>
  staffLinksOf(world, requester).find(link => link.id === linkId && (userId === undefined || link.user === userId))

registerHandler(listStaffRequest, canManageStaff, (_, { world, requester }) => {
  const members = staffLinksOf(world, requester).flatMap(({ id: link, joined, user: id, role, open }) => {
    const user = world.users.find(user => user.id === id)
    if (!user) return []
    const { phone, avatar } = user
    return [{ link, joined, user: id, role, hasAccess: open, name: fullName(user), phone, avatar }]
  })
  return { code: members.length ? settingsFoundCode : nothingFoundCode, members }
})

// A request for "new" gets an invitation that nobody has accepted yet. Other values are the codes of invitations to check.
registerHandler(
  createOrCheckInvitationRequest,
  canManageStaff,
  ({ invitation: code }, { world, requester: { account } }) => {
    const ownInvitations = world.signIn.staffInvitations.filter(invitation => invitation.account === account.id)
    if (code === 'new') {
      const openInvitation = ownInvitations.find(({ member }) => !member)
      const invitation = openInvitation ?? addStaffInvitation(world, account.id)
      return { code: staffInvitationCodes.waiting, invitation: invitation.code }
    }
    const invitation = ownInvitations.find(invitation => invitation.code === code)
    if (!invitation) return { code: staffInvitationCodes.unknown }
    return { code: invitation.member ? staffInvitationCodes.joined : staffInvitationCodes.waiting, invitation: code }
  },
)

// The request names the old state, so repeating it doesn't undo the change.
registerHandler(switchStaffAccessRequest, canManageStaff, ({ member }, context) => {
  const link = findStaffLink(context, member.link, member.user)
  if (!link) return { code: unknownUserCode }
  link.open = !member.hasAccess
  link.token = `l${newId(context.world)}`
  return { code: staffAccessChangedCode }
})

registerHandler(removeStaffMemberRequest, canManageStaff, ({ member }, context) => {
  const link = findStaffLink(context, member.link, member.user)
  if (!link) return { code: unknownUserCode }
  context.world.links = context.world.links.filter(other => other !== link)
  return { code: staffDeletedCode }
})

registerHandler(fetchStaffRightsRequest, canManageStaff, ({ link: id }, context) => {
  const link = findStaffLink(context, id)
  if (!link) return { code: staffGoneCode }
  return { permissions: link.permissions, plan: context.requester.account.id in context.world.catalogues.plans }
})

registerHandler(changeStaffRightsRequest, canManageStaff, ({ link: id, permissions }, context) => {
  const link = findStaffLink(context, id)
  if (!link) return nothingToDoResponse
  const layout = rightsLayoutFor(context.requester.account.kind)
  link.permissions = encodeHeldRights(layout, readHeldRights(layout, permissions))
  // The new token makes the staff member's phone sign in again and load the new rights.
  link.token = `l${newId(context.world)}`
  return doneResponse
})
