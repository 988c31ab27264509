// Lets somebody join an account: they scan the code that stands here, with their own phone.
import { html, nothing } from 'lit-html'
import { releaseSettings } from '../core/constants'
import { qrImageUrl } from '../core/device/qr'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { Logout_compte } from '../core/request/logouts'
import { draw } from '../core/screen'
import { userStorage } from '../core/storage/userStorage'
import { card, loadingState } from '../core/ui'
import { liveText } from '../core/ui/liveRegion'
import { encrypted_replace_b64 } from '../core/wire/envelope'
import { writeFailedCode } from '../core/wire/responseCodes'
import { Gistion_Supervisors_AddUserbyQR, staffInvitationCodes } from '../core/wire/settings'

const where = {
  fr: 'Sur l’autre téléphone, au moment de choisir le compte, scannez ce code avec\u00a0:',
  ar: 'في الهاتف الآخر، عند اختيار الحساب، امسح هذا الرمز باستخدام:',
  en: 'On the other phone, when choosing an account, scan this code with:',
}

const endings = {
  fr: { on: 'Votre collègue a rejoint le compte.', off: 'Ce code n’est plus valable. Recommencez.' },
  ar: { on: 'انضم المشرف الجديد إلى الحساب.', off: 'هذا الرمز لم يعد صالحا. أعد المحاولة.' },
  en: { on: 'Your colleague has joined the account.', off: 'This code is no longer valid. Please try again.' },
}

/** The codes that a poll can end with; a server that failed to write is asked again. */
const settled = { codes: ({ code }: { code: string }) => code !== writeFailedCode }

/** Nobody waits for an answer while the app lies in the background. */
const inSight = async () => {
  if (document.hidden) await new Promise(shown => document.addEventListener('visibilitychange', shown, { once: true }))
}

export const staffInvitationCard = () => {
  let picture = ''
  let outcome: 'on' | 'off' | undefined

  const Function_Gistion_AddUserbyQR = async () => {
    const values = () => ({ invitation: userStorage.staffInvitation || 'new' })
    const reply = await ask(Gistion_Supervisors_AddUserbyQR, values, settled)
    if (reply.code === staffInvitationCodes.waiting) {
      userStorage.staffInvitation = reply.invitation
      picture = await qrImageUrl(encrypted_replace_b64(releaseSettings.passphrases.qr, reply.invitation))
      setTimeout(() => inSight().then(Function_Gistion_AddUserbyQR), 10_000)
    } else if (reply.code === staffInvitationCodes.joined || reply.code === staffInvitationCodes.unknown) {
      userStorage.staffInvitation = ''
      outcome = reply.code === staffInvitationCodes.joined ? 'on' : 'off'
      reloadScreen(2000)
    } else {
      Logout_compte()
    }
    draw()
  }
  void Function_Gistion_AddUserbyQR()

  return () =>
    card(
      html`
        <p>${Lang_txt_G[txtG.addSupervisorByQr]}</p>
        ${
          picture || outcome
            ? html`
                <div class="staff_code">
                  ${picture ? html`<img src=${picture} alt="QR">` : nothing}
                  ${outcome ? html`<img id="infoQR__${outcome.toUpperCase()}" src="img/webp/${outcome}.webp" alt="">` : nothing}
                </div>`
            : loadingState()
        }
        <p class="staff_where" ${picture || outcome ? liveText() : nothing}>
          ${outcome ? localized(endings)[outcome] : html`${localized(where)} <strong>${Lang_txt_G[txtG.qrInvitation]}</strong>`}
        </p>`,
      { id: 'PAGE_AddUserbyQR', class: 'staff_invitation' },
    )
}
