// The form for a new account. The user first selects the kind of account, then fills in its details.
import { html, nothing } from 'lit-html'
import { toNationalNumber, tooShortHint } from '../core/formats/phoneNumbers'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { pressEffectMs } from '../core/navigation'
import type { FieldChanges } from '../core/request/storedInput'
import { deleteStoredInput, discardInputAndReload } from '../core/request/unsavedInput'
import { redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { button, card, field, pageFooter, row, select, tapHandlerWithPressEffect, tile, tileGrid } from '../core/ui'
import { permanentChoiceHint } from '../core/ui/texts/permanentChoiceHint'
import { accountFormConfigCodec } from '../core/wire/accounts'
import type { Decoded } from '../core/wire/codec'
import type { Kind, KindGroup } from './accountChoices'
import { isValidName, nameError } from './names'
import { defaultDetails, type NewAccount } from './newAccount'

/** A hidden input stores the selected kind, so that the same form can open again when the user returns to this screen. */
const kindFieldId = 'idselectcomptegeneralcat'
let restoredKind: string | undefined

/** Called with the unsaved input from the user's last visit. */
export const restoreKind = (typed: FieldChanges): void => {
  restoredKind = typed[kindFieldId]?.now
}

const legalFormLabels = { fr: 'Forme juridique', ar: 'الشكل القانوني', en: 'Legal form' }
const legalForms = ['SARL', 'EURL', 'SELARL', 'SAS', 'SASU', 'SA', 'SNC', 'SCP'].map(value => ({ value, label: value }))

interface FormState {
  settings: Decoded<typeof accountFormConfigCodec>
  selectedKind?: Kind
  name: string
  details: ReturnType<typeof defaultDetails>
  isSubmitted: boolean
  onSubmit: (account: NewAccount) => void
}

const kindPicture = ({ kind }: Kind) => `photo/typeboutique/${encodeURIComponent(kind)}.webp` as const

const selectKind = (form: FormState, kind: Kind) => {
  form.selectedKind = kind
  redrawScreen()
  window.scrollTo(0, 0)
}

const kindSelection = (form: FormState, groups: KindGroup[]) => {
  const kindTile = (kind: Kind) =>
    tile({ icon: kindPicture(kind), label: kind.label, onTap: () => selectKind(form, kind) })
  return html`
  <h2>${Lang_txt_G[txtG.accountType]}</h2>
  <p class="new_account_text">${Lang_txt_G[txtG.chooseAccountType]}</p>
  <div id="icon_idselectcomptegeneralcat">
    ${groups.map(
      ({ label, kinds }) => html`
      ${label ? html`<h3 class="kind_class" aria-label=${label}>----- ${label} -----</h3>` : nothing}
      ${tileGrid(kinds.map(kindTile))}`,
    )}
  </div>`
}

const submit = (form: FormState, { kind }: Kind) => {
  // A second tap would create another account.
  if (form.isSubmitted) return
  form.isSubmitted = true
  setTimeout(() => form.onSubmit({ name: form.name, kind, details: form.details }), pressEffectMs)
}

type TextKey = 'phone' | 'whatsapp' | 'companyRegister' | 'taxId'

/** In the settings, "2" marks the fields that the form asks for. */
const isRequested = ({ settings }: FormState, key: TextKey | 'legalForm') => settings[key] === '2'

const detailField = (form: FormState, key: TextKey, options: Parameters<typeof field>[0]) =>
  field({
    inputmode: 'numeric',
    hidden: !isRequested(form, key),
    value: form.details[key],
    onInput: typed => {
      form.details[key] = typed
    },
    ...options,
  })

const phoneField = (form: FormState, key: 'phone' | 'whatsapp', id: string, label: string) =>
  detailField(form, key, {
    id,
    label,
    type: 'tel',
    inputmode: 'tel',
    hint: tooShortHint(form.details[key]),
    onInput: typed => {
      form.details[key] = toNationalNumber(typed)
      redrawScreen()
    },
  })

const detailsForm = (form: FormState, kind: Kind) => {
  const { details } = form
  return html`
  <input type="hidden" id=${kindFieldId} value=${kind.kind}>
  ${card(row({ leading: kindPicture(kind), title: kind.label }), { id: 'iconok_idselectcomptegeneralcat' })}
  ${field({
    id: 'idselectcomptegeneralname',
    label: Lang_txt_G[txtG.commercialName],
    autocomplete: 'organization',
    value: form.name,
    hint: permanentChoiceHint(),
    error: nameError(form.name),
    onInput: typed => {
      form.name = typed
      redrawScreen()
    },
  })}
  ${phoneField(form, 'phone', 'idselecttele1', Lang_txt_G[txtG.firstPhoneNumber])}
  ${phoneField(form, 'whatsapp', 'idselecttele2', Lang_txt_G[txtG.whatsapp])}
  ${select({
    id: 'idselectformes_juridiques',
    label: localized(legalFormLabels),
    options: legalForms,
    value: details.legalForm,
    hidden: !isRequested(form, 'legalForm'),
    onChange: legalForm => {
      details.legalForm = legalForm
    },
  })}
  ${detailField(form, 'companyRegister', { id: 'idselectInfoRC', label: 'RC' })}
  ${detailField(form, 'taxId', { id: 'idselectInfoIF', label: 'IF' })}
  <p class="new_account_text">${Lang_txt_G[txtG.locationRequired]}<br>${Lang_txt_G[txtG.changesNeedApproval]}</p>
  ${field({ id: 'idselectinfoville', label: Lang_txt_G[txtG.city], value: persistent.city && persistent.cityName, readonly: true })}
  ${field({
    id: 'idselectinfoquartier',
    label: Lang_txt_G[txtG.district],
    value: details.district,
    onInput: typed => {
      details.district = typed
    },
  })}
  ${field({ id: 'idselectGPS', label: Lang_txt_G[txtG.gpsPosition], value: details.position, readonly: true, hidden: !details.position })}
  ${pageFooter(
    button(
      Lang_txt_G[txtG.createAccount],
      tapHandlerWithPressEffect(() => submit(form, kind)),
      { id: 'id_BtnCriationCOPMTEGENERAL', disabled: !isValidName(form.name) },
    ),
  )}`
}

export const newAccountForm = (groups: KindGroup[], onSubmit: FormState['onSubmit']) => {
  const form: FormState = {
    // Read now, because the stored settings are deleted if the user logs out in another window.
    settings: accountFormConfigCodec.read(persistent.accountFormConfig),
    selectedKind: groups.flatMap(({ kinds }) => kinds).find(({ kind }) => kind === restoredKind),
    name: '',
    details: { ...defaultDetails(), phone: '', whatsapp: '', legalForm: 'SARL', companyRegister: '', taxId: '' },
    isSubmitted: false,
    onSubmit,
  }
  return {
    view: () => (form.selectedKind ? detailsForm(form, form.selectedKind) : kindSelection(form, groups)),
    /** Leads from the details to the kinds of accounts, and from there to the list of accounts. */
    close: () => {
      if (!form.selectedKind) return discardInputAndReload()
      // Otherwise, the form for this kind would open again after a reload.
      deleteStoredInput(document.getElementById(kindFieldId) as HTMLInputElement)
      form.selectedKind = undefined
      redrawScreen()
    },
  }
}

// Exported under the name that the platform's documentation uses.
export { selectKind as fonction_klikselecte }
