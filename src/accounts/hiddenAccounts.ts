// Finds hidden users by their PIN. The server checks the PIN for each user separately.
import { html, type TemplateResult } from 'lit-html'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { button, defaultAvatar, notice } from '../core/ui'
import { checkPinRequest, type DeviceUser, pinCodes } from '../core/wire/deviceUsers'
import { pinLockedNotice, pinResponseCodes, userWithPinInput } from './pinSignIn'
import { pageHasElement } from './stillOnScreen'
import { detailsOfThisPhone, signInWithoutPin, userCard } from './userCard'

const boxId = 'Page_Hide'
export const hiddenPinFieldId = 'input_HidePIN_pass'

/**
 * Returns the view that asks for a PIN, and then lists the hidden users who have this PIN. `onEnterOtherPin` is called when
 * the user wants to enter another PIN.
 */
export const createHiddenAccountsView = (
  hiddenUsers: DeviceUser[],
  onEnterOtherPin: () => void,
): (() => TemplateResult) => {
  let isChecking = false
  /** The hidden users who have the typed PIN. Undefined until the check has ended. */
  let foundUsers: DeviceUser[] | undefined
  /** Whether the PIN is wrong for at least one of the users. */
  let hasWrongPin = false
  /** The message for a locked user, whose PIN can't be checked. */
  let lockMessage: unknown

  /** Checks the PIN for each hidden user who has a PIN, and shows the users for whom it is correct. */
  const function_ListCompte_Hide = async (pin: string) => {
    isChecking = true
    redrawScreen()
    // A set, because a user can be listed several times: for this phone, their phone number and their e-mail address.
    const idsWithPin = new Set(hiddenUsers.filter(user => user.pin).map(user => user.id))
    const foundIds = new Set<string>()
    for (const id of idsWithPin) {
      const values = () => ({ ...detailsOfThisPhone(), user: id, pin })
      const { code, wait } = await sendRequest(checkPinRequest, values, {
        codes: pinResponseCodes,
        isStillWanted: () => pageHasElement(boxId),
      })
      if (code === pinCodes.correct) foundIds.add(id)
      else if (code === pinCodes.locked) lockMessage = pinLockedNotice(code, wait)
      else hasWrongPin = true
    }
    foundUsers = hiddenUsers.filter(user => foundIds.has(user.id))
    redrawScreen()
  }

  /**
   * Returns messages that say why nobody was found, and a button to enter another PIN. The PIN may be wrong, or belong to a
   * locked user.
   */
  const nothingFound = () => [
    hasWrongPin || !lockMessage ? notice(Lang_txt_G[txtG.wrongCode], 'red') : '',
    lockMessage,
    button(Lang_txt_G[txtG.retryPin], onEnterOtherPin, { kind: 'secondary' }),
  ]

  /** Returns the list of the users found by the typed PIN. A tap signs the user in without asking for the PIN again. */
  const result = (users: DeviceUser[]) => html`
    <h2 id="txt_133">${Lang_txt_G[hiddenUsers.length ? txtG.hiddenAccountList : txtG.noHiddenAccounts]}</h2>
    <div id="ListCompte_HidePIN">
      ${users.map(user =>
        userCard(user, {
          id: `AutoConnectezHide_${user.id}`,
          foundBy: 'telephone',
          onTap: () => signInWithoutPin(user),
        }),
      )}
    </div>
    ${hiddenUsers.length && !users.length ? nothingFound() : ''}`

  /**
   * Returns the boxes for the PIN. The app doesn't know yet whose PIN it is, so the name and the date above the boxes are
   * placeholders.
   */
  const entry = () =>
    userWithPinInput({
      id: hiddenPinFieldId,
      user: { avatar: defaultAvatar, name: Lang_txt_G[txtG.hiddenAccount], created: '* * * * * * *' },
      isChecking,
      onComplete: function_ListCompte_Hide,
    })

  return () =>
    html`<section id=${boxId} class=${foundUsers ? '' : 'pin_box'}>${foundUsers ? result(foundUsers) : entry()}</section>`
}
