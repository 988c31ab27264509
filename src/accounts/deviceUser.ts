// A person who uses this phone: the card on which they find themselves, and what the app keeps of who is signed in.
import { html } from 'lit-html'
import './deviceUsers.css'
import { Function_console, logSection } from '../core/console'
import { function_deviceinfox } from '../core/device/info'
import { Get__hours_minutes_seconds } from '../core/formats/times'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, runAfterTapFeedback } from '../core/navigation'
import { persistent } from '../core/storage/stores'
import { avatar, card, defaultAvatar, icon, row, showPressedThen } from '../core/ui'
import type { DeviceUser } from '../core/wire/deviceUsers'
import { closedReasons } from './closed'

/** What the servers know a phone by. */
export const thisPhone = () => ({
  device: function_deviceinfox(4),
  phone: {
    contact: persistent.phoneNumber,
    state: persistent.phoneNumberState,
  },
  mail: { contact: persistent.email, state: persistent.emailState },
  position: persistent.position,
  language: persistent.language,
})

export const keepProfile = ({ avatar, name }: Pick<DeviceUser, 'avatar' | 'name'>) => {
  persistent.userPicture = avatar || defaultAvatar
  // Not everybody is asked for a name, and the next start takes whoever has none for somebody unknown.
  persistent.userName = name || ' '
  persistent.signInTime = Get__hours_minutes_seconds()
}

export const function_goto_UserLogin = (id: string, after = 500) => {
  // Somebody else was chosen while the PIN was on its way.
  if (persistent.userId) return
  Function_console(logSection.signIn, `User : ${id}`)
  persistent.userId = id
  openScreen('Compte_UserLogin', { after })
}

/** Signs a person in whose PIN is known to be right, or who has none. */
export const finishSignIn = (person: DeviceUser) => {
  keepProfile(person)
  function_goto_UserLogin(person.id, 100)
}

export const portrait = ({ avatar: picture, name }: Pick<DeviceUser, 'avatar' | 'name'>) => avatar(name, picture)

interface PersonCard {
  id: string
  /** What the person was found by. */
  mark?: 'mail' | 'telephone'
  onTap: () => void
}

export const personCard = (person: DeviceUser, { id, mark, onTap }: PersonCard) => {
  const refused = closedReasons[person.ActiveCompte]
  const lock = Lang_txt_G[person.pin ? txtG.lockedWithPin : txtG.openAccess]
  const state = refused?.text() ?? Lang_txt_G[txtG.logIn]
  const choose = () =>
    runAfterTapFeedback(() => {
      if (!persistent.userId) onTap()
    })
  return card(
    row({
      id,
      lead: portrait(person),
      title: mark
        ? html`<img class="mark" src="img/webp/${mark}-24x24.png" alt="" width="20" height="20"> ${person.name}`
        : person.name,
      text: html`${state}<br>${lock}`,
      trail: icon(refused?.icon ?? (person.pin ? 'lock' : 'chevron-right')),
      onTap: refused ? undefined : showPressedThen(choose),
    }),
  )
}
