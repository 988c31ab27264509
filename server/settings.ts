// What people set for themselves and for the accounts that they run, and who works there with them.
import { randomUUID } from 'node:crypto'
import { encodeHeldRights, readHeldRights } from '../src/core/wire/heldRights'
import { changedCode, nothingFoundCode, unknownUserCode, writeFailedCode } from '../src/core/wire/responseCodes'
import { rightsLayoutOf } from '../src/core/wire/rights'
import {
  Gistion_G1_AccountProtection_edit,
  Gistion_G1_ContactInfo_AutoLoding,
  Gistion_G1_PersonalInfo_AutoLoding,
  Gistion_G1_PersonalInfo_edit,
  Gistion_G1_PersonalInfoavatar_edit,
  Gistion_G2_Info_AutoLoding,
  Gistion_G2_Info_edit,
  Gistion_G2_Info_editGPRS,
  Gistion_G2_LogoAvatar_AutoLoding,
  Gistion_G2_LogoAvatar_iconavatar_edit,
  Gistion_G2_LogoAvatar_logoheder_edit,
  Gistion_G2_Relocate_edit,
  Gistion_HideAccount_AutoLoding,
  Gistion_HideAccount_yn,
  Gistion_Supervisors_AddUserbyQR,
  Gistion_Supervisors_AutoLoding,
  Gistion_Supervisors_DellUser,
  Gistion_Supervisors_onoffUser,
  settingsFoundCode,
  staffAccessChangedCode,
  staffDeletedCode,
  staffGoneCode,
  staffInvitationCodes,
  supervisorspermissions_Aficheinfo,
  supervisorspermissions_Saveinfo,
  wrongCurrentPinCode,
} from '../src/core/wire/settings'
import { summaryOf } from './accounts'
import { countDistinctGuess, isLocked } from './deviceUsers'
import { fullName, newId } from './people'
import { type Context, denied, done, handle, type Member, nothingThere } from './platform'
import { anyMember, isAdmin } from './rights'
import { cityOf } from './startup'
import { pictureUrl } from './uploads'
import type { World } from './world'

const changed = { code: changedCode }
const unchanged = { code: writeFailedCode }

// ---- The person ----

handle(Gistion_G1_PersonalInfo_AutoLoding, anyMember, (_, { world, asker }) => {
  const { user } = asker
  const { id, firstName: perinom, name, sex, district, avatar } = user
  const [day, month, year] = user.birth
  const city = cityOf(world, user.city)?.label ?? ''
  return { code: settingsFoundCode, record: { id, perinom, name, sex, city, district, avatar, day, month, year } }
})

handle(Gistion_G1_PersonalInfo_edit, anyMember, ({ person }, { asker }) => {
  const { id, perinom: firstName, name, district, sex, day, month, year } = person
  if (asker.user.id !== id) return unchanged
  Object.assign(asker.user, { firstName, name, district, sex, birth: [day, month, year] })
  return changed
})

handle(Gistion_G1_PersonalInfoavatar_edit, anyMember, ({ picture }, { asker }) => {
  const address = pictureUrl(picture)
  if (asker.user.id !== picture.id || !address) return denied
  asker.user.avatar = address
  return done
})

/** Whoever has no PIN yet has nothing to prove. */
handle(Gistion_G1_AccountProtection_edit, anyMember, ({ pins }, { world, asker }) => {
  const { user, phone } = asker
  const { wrongPins, proved } = world.deviceUsers
  const wrong = { code: wrongCurrentPinCode }
  // After too many wrong ones, the right one opens nothing either.
  if (isLocked(world, user.id)) return wrong
  if (user.pin && user.pin !== pins.current) {
    countDistinctGuess(world, pins.current, user.id)
    return wrong
  }
  if (!/^\d{6}$/.test(pins.next)) return unchanged
  delete wrongPins[user.id]
  // Whoever came in by the one before is out, on whatever phone.
  proved[user.id] = [phone.device]
  user.sessions = [phone]
  user.pin = pins.next
  return changed
})

handle(Gistion_HideAccount_AutoLoding, anyMember, (_, { asker }) => ({ hidden: asker.user.hidden }))

/** A hidden person is found by their PIN alone. */
handle(Gistion_HideAccount_yn, anyMember, ({ hidden }, { asker }) => {
  const { user } = asker
  if (hidden && !user.pin) return unchanged
  user.hidden = hidden
  return { ...changed, hidden }
})

handle(Gistion_G1_ContactInfo_AutoLoding, anyMember, (_, { asker }) => {
  const { mail, phone } = asker.user
  return { code: settingsFoundCode, record: { mail, mailProved: mail !== '', phone, phoneProved: phone !== '' } }
})

// ---- The account ----

handle(Gistion_G2_Info_AutoLoding, isAdmin, (_, { world, asker }) => {
  const { account } = asker
  const { id: idx, name, kind, district, position } = account
  const [tele1 = '', tele2 = ''] = account.phones
  const city = cityOf(world, account.city)?.label ?? ''
  return { code: settingsFoundCode, record: { idx, name, kind, tele1, tele2, city, district, position } }
})

handle(Gistion_G2_Info_edit, isAdmin, ({ account: { idx, tele1, tele2, district } }, { asker }) => {
  if (asker.account.id !== idx) return unchanged
  Object.assign(asker.account, { phones: [tele1, tele2], district })
  return changed
})

handle(Gistion_G2_Info_editGPRS, isAdmin, ({ place }, { asker }) => {
  if (asker.account.id !== place.idx || !/^-?\d+(\.\d+)?,-?\d+(\.\d+)?$/.test(place.position)) return unchanged
  asker.account.position = place.position
  return changed
})

handle(Gistion_G2_LogoAvatar_AutoLoding, isAdmin, (_, { asker }) => {
  const { id, icon, logo } = summaryOf(asker.account)
  return { record: { account: id, icon, logo } }
})

for (const [verb, name] of [
  [Gistion_G2_LogoAvatar_iconavatar_edit, 'icon'],
  [Gistion_G2_LogoAvatar_logoheder_edit, 'logo'],
] as const)
  handle(verb, isAdmin, ({ picture }, { asker }) => {
    const address = pictureUrl(picture)
    if (asker.account.id !== picture.id || !address) return denied
    asker.account[name] = address
    return done
  })

/** The account goes to whoever proved this number last. The one who ran it is out, with all whom they were still inviting. */
handle(Gistion_G2_Relocate_edit, isAdmin, ({ phone }, { world, asker }) => {
  const { account } = asker
  const others = world.users.filter(user => user.state === '1' && user !== asker.user)
  const next = others.filter(user => phone !== '' && user.phone === phone).at(-1)
  if (!next) return unchanged
  world.links = world.links.filter(link => link.account !== account.id || link.user !== next.id)
  asker.link.user = next.id
  const { signIn } = world
  signIn.staffInvitations = signIn.staffInvitations.filter(one => one.account !== account.id || one.member)
  account.token = `c${newId(world)}`
  return changed
})

// ---- Its staff ----

const employer = (asker: Member) => isAdmin(asker) && !asker.guest

const membersOf = ({ links }: World, { account }: Member) =>
  links.filter(link => link.account === account.id && link.role === 'user')

const member = ({ world, asker }: Context, id: string, user?: string) =>
  membersOf(world, asker).find(link => link.id === id && (user === undefined || link.user === user))

handle(Gistion_Supervisors_AutoLoding, employer, (_, { world, asker }) => {
  const members = membersOf(world, asker).flatMap(({ id: link, joined, user: id, role, open }) => {
    const user = world.users.find(user => user.id === id)
    if (!user) return []
    const { phone, avatar } = user
    return [{ link, joined, user: id, role, state: open ? 'ON' : 'OFF', name: fullName(user), phone, avatar }]
  })
  return { code: members.length ? settingsFoundCode : nothingFoundCode, members }
})

handle(Gistion_Supervisors_AddUserbyQR, employer, ({ invitation: code }, { world, asker: { account } }) => {
  const { staffInvitations } = world.signIn
  const invitations = staffInvitations.filter(one => one.account === account.id)
  const known = invitations.find(one => (code === 'new' ? !one.member : one.code === code))
  if (known)
    return { code: known.member ? staffInvitationCodes.joined : staffInvitationCodes.waiting, invitation: known.code }
  if (code !== 'new') return { code: staffInvitationCodes.unknown }
  const invitation = { code: randomUUID(), account: account.id, member: '' }
  staffInvitations.push(invitation)
  return { code: staffInvitationCodes.waiting, invitation: invitation.code }
})

/** Turns the state around that the asker saw, so that a request which comes twice changes it once. */
handle(Gistion_Supervisors_onoffUser, employer, ({ member: { link: id, user, state } }, context) => {
  const link = member(context, id, user)
  if (!link) return { code: unknownUserCode }
  link.open = state !== 'ON'
  link.token = `l${newId(context.world)}`
  return { code: staffAccessChangedCode }
})

handle(Gistion_Supervisors_DellUser, employer, ({ member: { link: id, user } }, context) => {
  const link = member(context, id, user)
  if (!link) return { code: unknownUserCode }
  context.world.links = context.world.links.filter(other => other !== link)
  return { code: staffDeletedCode }
})

handle(supervisorspermissions_Aficheinfo, employer, ({ link: id }, context) => {
  const link = member(context, id)
  if (!link) return { code: staffGoneCode }
  return { permissions: link.permissions, plan: context.asker.account.id in context.world.menus.plans }
})

/** The member's phone hears of it and signs in again, so that the new rights hold at once. */
handle(supervisorspermissions_Saveinfo, employer, ({ link: id, permissions }, context) => {
  const link = member(context, id)
  if (!link) return nothingThere
  const layout = rightsLayoutOf(context.asker.account.kind)
  link.permissions = encodeHeldRights(layout, readHeldRights(layout, permissions))
  link.token = `l${newId(context.world)}`
  return done
})
