// Creating accounts, and joining the staff of an existing account.
import { randomUUID } from 'node:crypto'
import {
  accountCreatedCode,
  createAccountRequest,
  joinAccountCodes,
  joinAccountRequest,
} from '../../src/core/wire/accounts'
import type { ValuesOf } from '../../src/core/wire/codec'
import { activation } from '../../src/core/wire/enteredAccount'
import { encrypt } from '../../src/core/wire/envelope'
import { encodeHeldRights } from '../../src/core/wire/heldRights'
import { unknownUserCode } from '../../src/core/wire/responseCodes'
import { rightsLayoutFor } from '../../src/core/wire/rightsLayouts'
import { newId, publicAccess, registerHandler, writeFailedResponse } from '../handlers'
import { createUserAccountLink, firstPracticeId, guestId } from '../people'
import { terminalCommands, terminalQrCode } from '../terminal'
import type { World } from '../world'
import { isSelectableKind, type StaffInvitation, sessionOnDevice, setRequester } from './signIn'

// ---- New accounts ----

const canCreateAccount = ({ signIn, links }: World, userId: string, kind: string) => {
  const ownAccountCount = links.filter(link => link.user === userId && link.role === 'admin').length
  // All guests share a single account.
  const maxAccounts = userId === guestId ? 1 : signIn.mostAccounts
  if (ownAccountCount >= maxAccounts) return false
  if (!signIn.form) return ownAccountCount === 0 && kind === signIn.firstKind
  return isSelectableKind(kind)
}

type NewAccount = ValuesOf<typeof createAccountRequest.requestFields>['description']

/** Adds an account, and makes the user its administrator. */
const addAccount = (world: World, userId: string, description: NewAccount) => {
  const { name, kind, phone = '', whatsapp = '', city, district, position } = description
  const phones = [phone, whatsapp].filter(Boolean)
  const details = { name, kind, icon: '', logo: '', state: activation.active, phones, city, district, position }
  const id = newId(world)
  // The app notices changes by comparing the tokens of the account and the link with those in later responses. At first, the
  // account and the link have the same token, because the response for a new account has only one field for both.
  const token = `a${id}`
  const link = createUserAccountLink({ id, user: userId, account: id, token })
  world.accounts.push({ ...details, id, token, created: link.joined })
  world.store.payments[id] = { cash: true }
  world.links.push(link)
  return link
}

registerHandler(createAccountRequest, publicAccess, ({ device, user: id, description, patient }, context) => {
  const { world } = context
  const session = sessionOnDevice(setRequester(context, id), device)
  const isPatient = description.kind === 'patientdentiste'
  // Patients whom a practice has invited get an account even if they have reached the maximum number of accounts.
  const invitation = isPatient ? world.patients.find(item => item.id === patient && item.user === id) : undefined
  const isAllowed = isPatient ? invitation !== undefined : canCreateAccount(world, id, description.kind)
  if (!session || !isAllowed) return writeFailedResponse

  // A patient's account has the name of the practice, so that patients of two practices can tell their accounts apart.
  const practice = invitation && world.accounts.find(({ id }) => id === invitation.practice)
  const link = addAccount(world, id, { ...description, name: practice?.name ?? description.name })
  if (invitation) invitation.account = link.account
  session.link = link.id
  return { code: accountCreatedCode, account: { id: link.account, state: activation.active, token: link.token } }
})

// ---- Joining the staff of an account ----

export const addStaffInvitation = ({ signIn }: World, accountId: string) => {
  const invitation: StaffInvitation = { code: randomUUID(), account: accountId, member: '' }
  signIn.staffInvitations.push(invitation)
  return invitation
}

registerHandler(joinAccountRequest, publicAccess, ({ user: id, invitation: code }, context) => {
  const { world } = context
  if (!setRequester(context, id) || id === guestId) return { code: unknownUserCode }
  const invitation = world.signIn.staffInvitations.find(item => item.code === code && !item.member)
  const isMember = world.links.some(({ user, account }) => user === id && account === invitation?.account)
  if (!invitation || isMember) return { code: joinAccountCodes.unknownInvitation }
  invitation.member = id
  const account = world.accounts.find(({ id }) => id === invitation.account)
  // New staff have no rights at first. List every right as turned off, because the administrator couldn't edit an empty list.
  const permissions = encodeHeldRights(rightsLayoutFor(account?.kind ?? ''), new Set())
  world.links.push(
    createUserAccountLink({ id: newId(world), user: id, account: invitation.account, role: 'user', permissions }),
  )
  return { code: joinAccountCodes.joined }
})

terminalCommands.add('staff', 'shows a QR code with which a user joins the first practice', ({ world, release }) => {
  const openInvitation = world.signIn.staffInvitations.find(
    ({ account, member }) => account === firstPracticeId && !member,
  )
  const invitation = openInvitation ?? addStaffInvitation(world, firstPracticeId)
  return terminalQrCode(encrypt(release.passphrases.qr, invitation.code))
})
