// Lets users sign in who have hidden themselves from the list. They enter their PIN first, and then tap their name.
import { html } from 'lit-html'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { redrawScreen } from '../core/screen'
import { button, defaultAvatar, notice } from '../core/ui'
import { type DeviceUser, pinCodes } from '../core/wire/deviceUsers'
import { userCard } from './userCard'
import { pinInput, pinLockedNotice, requestPinCheck, storeProfileAndSignIn, userPortrait } from './userSignIn'

const boxId = 'Page_Hide'
export const hiddenPinFieldId = 'input_HidePIN_pass'

/** Checks the PIN for each hidden user, because only the servers know whose it is. */
const findUsersWithPin = async (pin: string, hiddenUsers: DeviceUser[]) => {
  // A set, because a user can be listed several times: for this phone, their phone number and their e-mail address.
  const idsToCheck = new Set(hiddenUsers.filter(user => user.pin).map(user => user.id))
  const foundIds = new Set<string>()
  let hasWrongPin = false
  /** Set if a user is locked, so that their PIN can't be checked. */
  let lockMessage: unknown
  for (const id of idsToCheck) {
    const { code, wait } = await requestPinCheck(id, pin, () => document.getElementById(boxId) !== null)
    if (code === pinCodes.correct) foundIds.add(id)
    else if (code === pinCodes.locked) lockMessage = pinLockedNotice(code, wait)
    else hasWrongPin = true
  }
  const usersWithPin = hiddenUsers.filter(user => foundIds.has(user.id))
  return { usersWithPin, hasWrongPin, lockMessage }
}
type SearchResult = Awaited<ReturnType<typeof findUsersWithPin>>

/** Returns the view that asks for a PIN, and then lists the hidden users who have this PIN. */
export const createHiddenUsersView = (hiddenUsers: DeviceUser[], onEnterOtherPin: () => void) => {
  let isChecking = false
  let result: SearchResult | undefined

  const onPinEntered = async (pin: string) => {
    isChecking = true
    redrawScreen()
    result = await findUsersWithPin(pin, hiddenUsers)
    redrawScreen()
  }

  const pinEntry = () => [
    // The app doesn't know yet whose PIN it is, so the name and the date are placeholders.
    userPortrait({ avatar: defaultAvatar, name: Lang_txt_G[txtG.hiddenAccount], created: '* * * * * * *' }),
    pinInput({ id: hiddenPinFieldId, isChecking, onComplete: onPinEntered }),
  ]

  const nothingFound = ({ hasWrongPin, lockMessage }: SearchResult) => [
    hasWrongPin || !lockMessage ? notice(Lang_txt_G[txtG.wrongCode], 'red') : '',
    lockMessage,
    button(Lang_txt_G[txtG.retryPin], onEnterOtherPin, { kind: 'secondary' }),
  ]

  const searchResult = (result: SearchResult) => html`
    <h2 id="txt_133">${Lang_txt_G[hiddenUsers.length ? txtG.hiddenAccountList : txtG.noHiddenAccounts]}</h2>
    <div id="ListCompte_HidePIN">
      ${result.usersWithPin.map(user =>
        userCard(user, {
          id: `AutoConnectezHide_${user.id}`,
          foundBy: 'telephone',
          onTap: () => storeProfileAndSignIn(user),
        }),
      )}
    </div>
    ${hiddenUsers.length && !result.usersWithPin.length ? nothingFound(result) : ''}`

  return () =>
    html`<section id=${boxId} class=${result ? '' : 'pin_box'}>${result ? searchResult(result) : pinEntry()}</section>`
}

// Exported under the name that the platform's documentation uses.
export { findUsersWithPin as function_ListCompte_Hide }
