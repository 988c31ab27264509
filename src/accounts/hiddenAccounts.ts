// Finds hidden users by their PIN. The server checks the PIN for each user separately.
import { html, type TemplateResult } from 'lit-html'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { redrawScreen } from '../core/screen'
import { button, defaultAvatar, notice } from '../core/ui'
import { type DeviceUser, pinCodes } from '../core/wire/deviceUsers'
import { pageHasElement } from './stillOnScreen'
import { userCard } from './userCard'
import { pinLockedNotice, requestPinCheck, storeProfileAndSignIn, userWithPinInput } from './userSignIn'

const boxId = 'Page_Hide'
export const hiddenPinFieldId = 'input_HidePIN_pass'

/** Returns the view that asks for a PIN, and then lists the hidden users who have this PIN. */
export const createHiddenAccountsView = (
  hiddenUsers: DeviceUser[],
  onEnterOtherPin: () => void,
): (() => TemplateResult) => {
  let isChecking = false
  /** Undefined until the PIN has been checked for all users. */
  let foundUsers: DeviceUser[] | undefined
  let hasWrongPin = false
  /** Set if a user is locked, so that their PIN can't be checked. */
  let lockMessage: unknown

  const function_ListCompte_Hide = async (pin: string) => {
    isChecking = true
    redrawScreen()
    // A set, because a user can be listed several times: for this phone, their phone number and their e-mail address.
    const idsWithPin = new Set(hiddenUsers.filter(user => user.pin).map(user => user.id))
    const foundIds = new Set<string>()
    for (const id of idsWithPin) {
      const { code, wait } = await requestPinCheck(id, pin, () => pageHasElement(boxId))
      if (code === pinCodes.correct) foundIds.add(id)
      else if (code === pinCodes.locked) lockMessage = pinLockedNotice(code, wait)
      else hasWrongPin = true
    }
    foundUsers = hiddenUsers.filter(user => foundIds.has(user.id))
    redrawScreen()
  }

  const nothingFound = () => [
    hasWrongPin || !lockMessage ? notice(Lang_txt_G[txtG.wrongCode], 'red') : '',
    lockMessage,
    button(Lang_txt_G[txtG.retryPin], onEnterOtherPin, { kind: 'secondary' }),
  ]

  const result = (users: DeviceUser[]) => html`
    <h2 id="txt_133">${Lang_txt_G[hiddenUsers.length ? txtG.hiddenAccountList : txtG.noHiddenAccounts]}</h2>
    <div id="ListCompte_HidePIN">
      ${users.map(user =>
        userCard(user, {
          id: `AutoConnectezHide_${user.id}`,
          foundBy: 'telephone',
          onTap: () => storeProfileAndSignIn(user),
        }),
      )}
    </div>
    ${hiddenUsers.length && !users.length ? nothingFound() : ''}`

  const entry = () =>
    userWithPinInput({
      id: hiddenPinFieldId,
      // The app doesn't know yet whose PIN it is, so the name and the date are placeholders.
      user: { avatar: defaultAvatar, name: Lang_txt_G[txtG.hiddenAccount], created: '* * * * * * *' },
      isChecking,
      onComplete: function_ListCompte_Hide,
    })

  return () =>
    html`<section id=${boxId} class=${foundUsers ? '' : 'pin_box'}>${foundUsers ? result(foundUsers) : entry()}</section>`
}
