// People who keep themselves off the list are found by their PIN. The server checks it, account by account.
import { html } from 'lit-html'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { ask } from '../core/request/ask'
import { draw } from '../core/screen'
import { button, defaultAvatar, notice } from '../core/ui'
import { CompteUser_VerificationPIN, type DeviceUser, pinCodes } from '../core/wire/deviceUsers'
import { finishSignIn, personCard, thisPhone } from './deviceUser'
import { isStillOnScreen } from './isStillOnScreen'
import { lockedNotice, pinEntry, pinReplyCodes } from './pinBox'

const box = 'Page_Hide'
export const hiddenPinFieldId = 'input_HidePIN_pass'

export const hiddenAccountsSearch = (hidden: DeviceUser[], again: () => void) => {
  let checking = false
  let revealed: DeviceUser[] | undefined
  let isWrong = false
  /** Whoever types the right PIN of a locked account must not take it for a wrong one. */
  let lock: unknown

  const function_ListCompte_Hide = async (pin: string) => {
    checking = true
    draw()
    const confirmed = new Set<string>()
    for (const user of new Set(hidden.filter(person => person.pin).map(person => person.id))) {
      const values = () => ({ ...thisPhone(), user, pin })
      const { code, wait } = await ask(CompteUser_VerificationPIN, values, {
        codes: pinReplyCodes,
        isStillWanted: () => isStillOnScreen(box),
      })
      if (code === pinCodes.correct) confirmed.add(user)
      else if (code === pinCodes.locked) lock = lockedNotice(code, wait)
      else isWrong = true
    }
    revealed = hidden.filter(person => confirmed.has(person.id))
    draw()
  }

  const nobody = () => [
    isWrong || !lock ? notice(Lang_txt_G[txtG.wrongCode], 'red') : '',
    lock,
    button(Lang_txt_G[txtG.retryPin], again, { kind: 'secondary' }),
  ]

  const result = (found: DeviceUser[]) => html`
    <h2 id="txt_133">${Lang_txt_G[hidden.length ? txtG.hiddenAccountList : txtG.noHiddenAccounts]}</h2>
    <div id="ListCompte_HidePIN">
      ${found.map(person =>
        personCard(person, {
          id: `AutoConnectezHide_${person.id}`,
          mark: 'telephone',
          onTap: () => finishSignIn(person),
        }),
      )}
    </div>
    ${hidden.length && !found.length ? nobody() : ''}`

  const entry = () =>
    pinEntry({
      id: hiddenPinFieldId,
      person: { avatar: defaultAvatar, name: Lang_txt_G[txtG.hiddenAccount], created: '* * * * * * *' },
      checking,
      onComplete: function_ListCompte_Hide,
    })

  return () =>
    html`<section id=${box} class=${revealed ? '' : 'pin_box'}>${revealed ? result(revealed) : entry()}</section>`
}
