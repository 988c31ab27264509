// A person opens an account and runs it from then on. First comes its kind, then what it is asked for.
import { html, nothing } from 'lit-html'
import { function_deviceinfox } from '../core/device/info'
import { toNationalNumber, tooShortHint } from '../core/formats/phoneNumbers'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen, waitForNextScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { Logout_compte } from '../core/request/logouts'
import { showPage } from '../core/reveal'
import { draw } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { button, card, field, pageFooter, row, select, showPressedThen, tile, tileGrid } from '../core/ui'
import { finalText } from '../core/ui/finalText'
import {
  accountClassListCodec,
  accountCreatedCode,
  accountFormConfigCodec,
  CompteUser_NewCOPMTEGENERAL,
  newAccountConfigCodec,
} from '../core/wire/accounts'
import { type Decoded, escapeSeparators } from '../core/wire/codec'
import { accountKindListCodec } from '../core/wire/enteredAccount'
import { accountNotice, enterAndOpenHome, keepAccount } from './generalAccount'
import { isName, nameError } from './names'

interface New {
  name: string
  kind: string
  /** What the form asked for besides. */
  details?: Partial<typeof details>
  /** What a clinic's code was answered with. */
  patient?: string
}

const details = {
  tele1: '',
  tele2: '',
  formesjuridiques: 'SARL',
  InfoRC: '',
  InfoIF: '',
  icon: 'vide',
  logo: 'vide',
  paypal: 'vide',
  visa: 'vide',
  bank: 'vide',
}
const withoutDetails = Object.fromEntries(Object.keys(details).map(name => [name, 'vide'])) as typeof details
const place = { district: persistent.district, position: persistent.position }

/** Opens the account and enters it; comes back only with the reason why not. */
export const function_new_COPMTEGENERAL = async ({ name, kind, details, patient = '' }: New) => {
  showPage(false)
  const { account } = await ask(
    CompteUser_NewCOPMTEGENERAL,
    () => ({
      device: function_deviceinfox(4),
      user: persistent.userId,
      language: persistent.language,
      description: { ...withoutDetails, ...details, ...place, name, kind, city: persistent.city },
      patient,
    }),
    { codes: [accountCreatedCode] },
  )
  const { id, ActiveCompte, token } = account
  if (ActiveCompte !== '1') {
    setTimeout(Logout_compte, 7000, 'a')
    return ActiveCompte === '0'
      ? accountNotice(id, Lang_txt_G[txtG.awaitingActivation], { lead: Lang_txt_G[txtG.pleaseWait] })
      : accountNotice(id, Lang_txt_G[txtG.accountClosed])
  }
  if (patient) {
    // The servers name a patient's space after its practice, and the sign-in tells the name.
    reloadScreen()
    return waitForNextScreen()
  }
  keepAccount({
    account: id,
    role: 'admin',
    accountToken: token,
    linkToken: token,
    summary: ['nullNew', escapeSeparators(name), kind].join('<_>'),
  })
  return enterAndOpenHome()
}

// ---- The form ----

type Kind = Decoded<typeof accountKindListCodec>[number]

/** Holds the kind that was chosen. */
export const kindFieldId = 'idselectcomptegeneralcat'

interface Group {
  label: string
  kinds: Kind[]
}

/** The kinds that people may open, by their classes where the servers want it so; none when there is nothing to show. */
export const function_chowconfig1 = (): Group[] => {
  const kinds = accountKindListCodec.read(persistent.accountKinds).filter(({ shown }) => shown !== 'n')
  const { AficheCatigory } = newAccountConfigCodec.read(persistent.newAccountConfig)
  const groups =
    AficheCatigory === 'y'
      ? accountClassListCodec
          .read(persistent.accountClasses)
          .filter(({ shown }) => shown !== 'n')
          .map(({ id, label }) => ({ label, kinds: kinds.filter(kind => kind.class === id) }))
      : [{ label: '', kinds }]
  return groups.some(group => group.kinds.length) ? groups : []
}

const legalFormLabels = { fr: 'Forme juridique', ar: 'الشكل القانوني', en: 'Legal form' }
const legalForms = ['SARL', 'EURL', 'SELARL', 'SAS', 'SASU', 'SA', 'SNC', 'SCP'].map(value => ({ value, label: value }))

/** `begun` is the kind of an account whose form is open already. */
export const newAccountForm = (groups: Group[], create: (account: New) => void, begun?: string) => {
  const config = accountFormConfigCodec.read(persistent.accountFormConfig)
  let chosen = groups.flatMap(({ kinds }) => kinds).find(({ kind }) => kind === begun)
  let name = ''
  let sent = false

  const fonction_klikselecte = (kind: Kind) => {
    chosen = kind
    draw()
    window.scrollTo(0, 0)
  }

  const kindTile = (kind: Kind) =>
    tile({
      icon: `photo/typeboutique/${encodeURIComponent(kind.kind)}.webp`,
      label: kind.label,
      onTap: () => fonction_klikselecte(kind),
    })

  const choice = () => html`
    <h2>${Lang_txt_G[txtG.accountType]}</h2>
    <p class="new_account_text">${Lang_txt_G[txtG.chooseAccountType]}</p>
    <div id="icon_idselectcomptegeneralcat">
      ${groups.map(
        ({ label, kinds }) => html`
        ${label ? html`<h3 class="kind_class" aria-label=${label}>----- ${label} -----</h3>` : nothing}
        ${tileGrid(kinds.map(kindTile))}`,
      )}
    </div>`

  const submit = ({ kind }: Kind) => {
    if (sent) return
    sent = true
    setTimeout(() => create({ name, kind, details }), 400)
  }

  const detail = (id: string, key: 'tele1' | 'tele2' | 'InfoRC' | 'InfoIF', label: string) => {
    const isPhone = key.startsWith('tele')
    return field({
      id,
      label,
      type: isPhone ? 'tel' : 'text',
      inputmode: isPhone ? 'tel' : 'numeric',
      hidden: config[key] !== '2',
      value: details[key],
      hint: isPhone && tooShortHint(details[key]),
      onInput: typed => {
        details[key] = isPhone ? toNationalNumber(typed) : typed
        draw()
      },
    })
  }

  const form = (kind: Kind) => html`
    <input type="hidden" id=${kindFieldId} value=${kind.kind}>
    ${card(row({ lead: `photo/typeboutique/${encodeURIComponent(kind.kind)}.webp`, title: kind.label }), { id: 'iconok_idselectcomptegeneralcat' })}
    ${field({
      id: 'idselectcomptegeneralname',
      label: Lang_txt_G[txtG.commercialName],
      autocomplete: 'organization',
      value: name,
      hint: finalText(),
      error: nameError(name),
      onInput: typed => {
        name = typed
        draw()
      },
    })}
    ${detail('idselecttele1', 'tele1', Lang_txt_G[txtG.firstPhoneNumber])}
    ${detail('idselecttele2', 'tele2', Lang_txt_G[txtG.whatsapp])}
    ${select({
      id: 'idselectformes_juridiques',
      label: localized(legalFormLabels),
      options: legalForms,
      value: details.formesjuridiques,
      hidden: config.formesjuridiques !== '2',
      onChange: chosen => {
        details.formesjuridiques = chosen
      },
    })}
    ${detail('idselectInfoRC', 'InfoRC', 'RC')}
    ${detail('idselectInfoIF', 'InfoIF', 'IF')}
    <p class="new_account_text">${Lang_txt_G[txtG.locationRequired]}<br>${Lang_txt_G[txtG.changesNeedApproval]}</p>
    ${field({ id: 'idselectinfoville', label: Lang_txt_G[txtG.city], value: persistent.city && persistent.cityName, readonly: true })}
    ${field({
      id: 'idselectinfoquartier',
      label: Lang_txt_G[txtG.district],
      value: place.district,
      onInput: typed => {
        place.district = typed
      },
    })}
    ${field({ id: 'idselectGPS', label: Lang_txt_G[txtG.gpsPosition], value: place.position, readonly: true, hidden: !place.position })}
    ${pageFooter(
      button(
        Lang_txt_G[txtG.createAccount],
        showPressedThen(() => submit(kind)),
        { id: 'id_BtnCriationCOPMTEGENERAL', disabled: !isName(name) },
      ),
    )}`

  return {
    view: () => (chosen ? form(chosen) : choice()),
    /** Back to the kinds, if one was chosen. */
    back: () => {
      if (!chosen) return false
      chosen = undefined
      draw()
      return true
    },
  }
}
