// Where the person is, when the servers want to know it before their account opens.
import { isGuest } from '../core/account'
import { positionCapture } from '../core/capture/positionCapture'
import { Function_GuestCriationNewCompte } from '../core/guest'
import { Lang_txt_G } from '../core/langjs'
import { openScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { Logout_compte, Logout_user } from '../core/request/changes'
import { session } from '../core/storage/stores'
import { button } from '../core/ui'
import { CompteUser_sendAUTOLOGINGPRS } from '../core/wire/accounts'

export default positionCapture({
  section: 2,
  notice: true,
  // Without a position nobody else could use this phone either.
  cancel: () =>
    isGuest()
      ? button(Lang_txt_G[154], () => Function_GuestCriationNewCompte(''), { kind: 'quiet', icon: 'user-plus' })
      : button(Lang_txt_G[124], () => Logout_user('a'), { kind: 'quiet', icon: 'log-out' }),
  onPosition: async position => {
    const { code } = await ask(CompteUser_sendAUTOLOGINGPRS, () => ({ position }), {
      codes: ({ code }) => code !== '1132',
    })
    if (code !== '1172') return Logout_compte('n')
    session.LS_CompteUser_AUTOLOGINGPRS_state = 'n'
    session.LS_CompteUser_AUTOLOGINGPRS_value = position
    openScreen('Home', { after: 500 })
  },
})
