// Lets users sign in who have hidden themselves from the list. They enter their PIN first, and then tap their name.
import { html } from 'lit-html'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { redrawScreen } from '../core/screen'
import { defaultAvatar } from '../core/ui'
import { type DeviceUser, pinCodes } from '../core/wire/deviceUsers'
import { requestPinCheck, signIn } from './userSignIn'
import { pinInput, userCard, userPortrait } from './userViews'

/** Checks the PIN for each hidden user, because only the servers know whose it is. */
const findUsersWithPin = async (pin: string, hiddenUsers: DeviceUser[]) => {
  const usersWithPin: DeviceUser[] = []
  for (const user of hiddenUsers.filter(({ pin }) => pin)) {
    const { code } = await requestPinCheck(user.id, pin)
    if (code === pinCodes.correct) usersWithPin.push(user)
  }
  return usersWithPin
}

/** Returns the view that asks for a PIN, and then lists the hidden users who have this PIN. */
export const createHiddenUsersView = (hiddenUsers: DeviceUser[]) => {
  let isChecking = false
  let usersWithPin: DeviceUser[] | undefined

  const onPinEntered = async (pin: string) => {
    isChecking = true
    redrawScreen()
    usersWithPin = await findUsersWithPin(pin, hiddenUsers)
    redrawScreen()
  }

  const pinEntry = () => html`
    <section id="Page_Hide" class="pin_box">
      ${
        // The app doesn't know yet whose PIN it is, so the name and the date are placeholders.
        userPortrait({ avatar: defaultAvatar, name: Lang_txt_G[txtG.hiddenAccount], created: '* * * * * * *' })
      }
      ${pinInput({ id: 'input_HidePIN_pass', isChecking, onComplete: onPinEntered })}
    </section>`

  const userCards = (users: DeviceUser[]) => html`
    <section id="Page_Hide">
      <h2 id="txt_133">${Lang_txt_G[hiddenUsers.length ? txtG.hiddenAccountList : txtG.noHiddenAccounts]}</h2>
      <div id="ListCompte_HidePIN">
        ${users.map(user =>
          userCard(`AutoConnectezHide_${user.id}`, { ...user, foundBy: 'telephone' }, () => signIn(user)),
        )}
      </div>
    </section>`

  return () => (usersWithPin ? userCards(usersWithPin) : pinEntry())
}

// Exported under the name that the platform's documentation uses.
export { findUsersWithPin as function_ListCompte_Hide }
