// What an administrator tells about the account: its numbers, its district, and where it is on the map.
import { html, nothing } from 'lit-html'
import { accountKindLabel, isGuest } from '../core/account'
import { releaseSettings } from '../core/constants'
import { makeid } from '../core/formats/ids'
import { removeDialCode, tooShortHint } from '../core/formats/phoneNumbers'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, reloadScreen, runAfterTapFeedback } from '../core/navigation'
import { mergingForm } from '../core/request/mergingForm'
import { randomServer, serversForCountry } from '../core/request/servers'
import { draw } from '../core/screen'
import { setScreenParams } from '../core/screenParams'
import { persistent, session } from '../core/storage/stores'
import { button, field, loadingState, notice, pageFooter, showPressedThen, tabBar } from '../core/ui'
import { privacyNotice } from '../core/ui/legal'
import { mapLabel } from '../core/ui/mapLabel'
import { textOrVide } from '../core/wire/codec'
import { encrypted_replace_b64 } from '../core/wire/envelope'
import {
  type AccountInfo,
  Gistion_G2_Info_AutoLoding,
  Gistion_G2_Info_edit,
  mapQueryCodec,
} from '../core/wire/settings'
import { fetchRecord, heading, requireAdmin, saveButton, settingsHead, settingsScreen } from './settingsScreen'

let account: AccountInfo | undefined
let tab: 'info' | 'map' = 'info'
/** The address is a new one each time it is made, and the map would load again. */
let map = ''

const form = mergingForm({
  fetchStored: () => fetchRecord(Gistion_G2_Info_AutoLoding),
  getFormValues: () => account as AccountInfo,
})

const mapOf = (position: string) => {
  const [latitude = '', longitude = ''] = position.split(',')
  const query = mapQueryCodec.write({
    salt: makeid(3),
    language: persistent.language,
    latitude,
    longitude,
    service: persistent.mapService,
  })
  return `${randomServer(serversForCountry())}MAPS.php?${encrypted_replace_b64(releaseSettings.passphrases.envelope, query)}`
}

const fonction_AficheLocalisation = () => {
  tab = 'map'
  draw()
}

const entry = (of: AccountInfo, name: 'tele1' | 'tele2' | 'district', label: string) =>
  field({
    id: `input_${name}`,
    label,
    value: of[name],
    inputmode: name === 'district' ? 'text' : 'tel',
    hint: name === 'district' ? '' : tooShortHint(of[name]),
    readonly: isGuest(),
    onInput: typed => {
      of[name] = name === 'district' ? typed : removeDialCode(typed)
      draw()
    },
  })

/** Where the servers name no kinds at all, their own word has to do. */
const kindOf = ({ kind }: AccountInfo) =>
  accountKindLabel(kind) ?? (textOrVide.read(persistent.accountKinds) ? '' : kind)

const information = (of: AccountInfo) => html`
  ${field({ id: 'input_name', label: Lang_txt_G[txtG.commercialName], value: of.name, readonly: true })}
  ${field({ id: 'input_type', label: Lang_txt_G[txtG.accountType], value: kindOf(of), readonly: true })}
  ${field({ id: 'input_city', label: Lang_txt_G[txtG.city], value: of.city, readonly: true, hidden: isGuest() })}
  ${entry(of, 'district', Lang_txt_G[txtG.district])}
  ${entry(of, 'tele1', Lang_txt_G[txtG.firstPhoneNumber])}
  ${entry(of, 'tele2', Lang_txt_G[txtG.whatsapp])}
  ${
    isGuest()
      ? nothing
      : pageFooter(
          saveButton(Gistion_G2_Info_edit, send => form.save(account => ({ account }), send), {
            onSaved: () => {
              map = mapOf(of.position)
            },
          }),
          { id: 'PAGE_edit' },
        )
  }`

const findPlace = (idx: string) => () => {
  setScreenParams('PAGE_GPS', idx)
  // Whoever comes back sees on the map what was found.
  session.opensMap = 'localisation'
  openScreen('Gistion_page_G2_Info-GPS', { target: 'window', delayMs: 400 })
}

const place = ({ idx, position }: AccountInfo) => html`
  ${heading(Lang_txt_G[txtG.exactLocation])}
  ${
    position
      ? html`<iframe id="MAPSFrame" class="account_map" title=${Lang_txt_G[txtG.exactLocation]} src=${map}></iframe>`
      : notice(Lang_txt_G[txtG.locationUnknown], 'orange', { needsAttention: false })
  }
  ${isGuest() ? nothing : button(Lang_txt_G[txtG.selectLocation], showPressedThen(findPlace(idx)), { id: 'id_BtnMap', icon: 'locate' })}
  ${privacyNotice(Lang_txt_G[txtG.locationDataNotice])}`

export default settingsScreen({
  guards: [requireAdmin],
  load: async () => {
    if (session.opensMap) fonction_AficheLocalisation()
    session.opensMap = ''
    account = await fetchRecord(Gistion_G2_Info_AutoLoding)
    form.setBaseline(account)
    map = mapOf(account.position)
  },
  view: () => html`
    ${settingsHead(Lang_txt_G[txtG.accountInformation])}
    ${tabBar(
      [
        {
          id: 'idgoto_p1',
          icon: 'building',
          label: Lang_txt_G[txtG.generalInformation],
          active: tab === 'info',
          onTap: () => runAfterTapFeedback(reloadScreen),
        },
        {
          id: 'idgoto_p2',
          icon: 'map',
          label: mapLabel(),
          active: tab === 'map',
          onTap: fonction_AficheLocalisation,
        },
      ],
      { label: Lang_txt_G[txtG.accountInformation], labelsBelow: true },
    )}
    ${account ? (tab === 'map' ? place : information)(account) : loadingState()}`,
})
