// The form for a new account. The user first selects the kind of account, then fills in its details.
import { html, nothing, type TemplateResult } from 'lit-html'
import { toNationalNumber, tooShortHint } from '../core/formats/phoneNumbers'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { pressEffectMs } from '../core/navigation'
import { deleteStoredInput, discardInputAndReload } from '../core/request/unsavedInput'
import { redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { button, card, field, pageFooter, row, select, tapHandlerWithPressEffect, tile, tileGrid } from '../core/ui'
import { permanentChoiceHint } from '../core/ui/permanentChoiceHint'
import { accountFormConfigCodec } from '../core/wire/accounts'
import type { Decoded } from '../core/wire/codec'
import { isValidName, nameError } from './names'
import { defaultDetails, type Kind, type KindGroup, type NewAccount } from './newAccount'

type OnSubmit = (account: NewAccount) => void

/** A hidden input stores the selected kind, so that the same form can open again when the user returns to this screen. */
export const kindFieldId = 'idselectcomptegeneralcat'

const legalFormLabels = { fr: 'Forme juridique', ar: 'الشكل القانوني', en: 'Legal form' }
const legalForms = ['SARL', 'EURL', 'SELARL', 'SAS', 'SASU', 'SA', 'SNC', 'SCP'].map(value => ({ value, label: value }))

/** Read when the form opens, because the stored settings are deleted if the user logs out in another window. */
let config: Decoded<typeof accountFormConfigCodec>
let selectedKind: Kind | undefined
let typedName = ''
const typedDetails = { ...defaultDetails, phone: '', whatsapp: '', legalForm: 'SARL', companyRegister: '', taxId: '' }
let isSubmitted = false

type DetailFieldKey = 'phone' | 'whatsapp' | 'companyRegister' | 'taxId'

/** In the settings from the servers, "2" marks the fields that the form asks for. */
const isRequested = (key: 'legalForm' | DetailFieldKey) => config[key] === '2'

const kindPicture = ({ kind }: Kind) => `photo/typeboutique/${encodeURIComponent(kind)}.webp` as const

const selectKind = (kind: Kind) => {
  selectedKind = kind
  redrawScreen()
  window.scrollTo(0, 0)
}

const kindSelection = (groups: KindGroup[]) => html`
  <h2>${Lang_txt_G[txtG.accountType]}</h2>
  <p class="new_account_text">${Lang_txt_G[txtG.chooseAccountType]}</p>
  <div id="icon_idselectcomptegeneralcat">
    ${groups.map(
      ({ label, kinds }) => html`
      ${label ? html`<h3 class="kind_class" aria-label=${label}>----- ${label} -----</h3>` : nothing}
      ${tileGrid(kinds.map(kind => tile({ icon: kindPicture(kind), label: kind.label, onTap: () => selectKind(kind) })))}`,
    )}
  </div>`

const submit = ({ kind }: Kind, onSubmit: OnSubmit) => {
  // A second tap would create another account.
  if (isSubmitted) return
  isSubmitted = true
  setTimeout(() => onSubmit({ name: typedName, kind, details: typedDetails }), pressEffectMs)
}

const detailField = (key: DetailFieldKey, id: string, label: string) => {
  const isPhone = key === 'phone' || key === 'whatsapp'
  return field({
    id,
    label,
    type: isPhone ? 'tel' : 'text',
    inputmode: isPhone ? 'tel' : 'numeric',
    hidden: !isRequested(key),
    value: typedDetails[key],
    hint: isPhone && tooShortHint(typedDetails[key]),
    onInput: typed => {
      typedDetails[key] = isPhone ? toNationalNumber(typed) : typed
      redrawScreen()
    },
  })
}

const accountForm = (kind: Kind, onSubmit: OnSubmit) => html`
  <input type="hidden" id=${kindFieldId} value=${kind.kind}>
  ${card(row({ leading: kindPicture(kind), title: kind.label }), { id: 'iconok_idselectcomptegeneralcat' })}
  ${field({
    id: 'idselectcomptegeneralname',
    label: Lang_txt_G[txtG.commercialName],
    autocomplete: 'organization',
    value: typedName,
    hint: permanentChoiceHint(),
    error: nameError(typedName),
    onInput: typed => {
      typedName = typed
      redrawScreen()
    },
  })}
  ${detailField('phone', 'idselecttele1', Lang_txt_G[txtG.firstPhoneNumber])}
  ${detailField('whatsapp', 'idselecttele2', Lang_txt_G[txtG.whatsapp])}
  ${select({
    id: 'idselectformes_juridiques',
    label: localized(legalFormLabels),
    options: legalForms,
    value: typedDetails.legalForm,
    hidden: !isRequested('legalForm'),
    onChange: legalForm => {
      typedDetails.legalForm = legalForm
    },
  })}
  ${detailField('companyRegister', 'idselectInfoRC', 'RC')}
  ${detailField('taxId', 'idselectInfoIF', 'IF')}
  <p class="new_account_text">${Lang_txt_G[txtG.locationRequired]}<br>${Lang_txt_G[txtG.changesNeedApproval]}</p>
  ${field({ id: 'idselectinfoville', label: Lang_txt_G[txtG.city], value: persistent.city && persistent.cityName, readonly: true })}
  ${field({
    id: 'idselectinfoquartier',
    label: Lang_txt_G[txtG.district],
    value: typedDetails.district,
    onInput: typed => {
      typedDetails.district = typed
    },
  })}
  ${field({ id: 'idselectGPS', label: Lang_txt_G[txtG.gpsPosition], value: typedDetails.position, readonly: true, hidden: !typedDetails.position })}
  ${pageFooter(
    button(
      Lang_txt_G[txtG.createAccount],
      tapHandlerWithPressEffect(() => submit(kind, onSubmit)),
      { id: 'id_BtnCriationCOPMTEGENERAL', disabled: !isValidName(typedName) },
    ),
  )}`

export interface NewAccountForm {
  view: () => TemplateResult
  /** Leads from the form to the kinds of accounts, and from there to the list of accounts. */
  goBack: () => void
}

export const newAccountForm = (groups: KindGroup[], onSubmit: OnSubmit, initialKind?: string): NewAccountForm => {
  config = accountFormConfigCodec.read(persistent.accountFormConfig)
  selectedKind = groups.flatMap(({ kinds }) => kinds).find(({ kind }) => kind === initialKind)
  return {
    view: () => (selectedKind ? accountForm(selectedKind, onSubmit) : kindSelection(groups)),
    goBack: () => {
      if (!selectedKind) return discardInputAndReload()
      // Otherwise, the form for this kind would open again after a reload.
      deleteStoredInput(document.getElementById(kindFieldId) as HTMLInputElement)
      selectedKind = undefined
      redrawScreen()
    },
  }
}

// Exported under the name that the platform's documentation uses.
export { selectKind as fonction_klikselecte }
