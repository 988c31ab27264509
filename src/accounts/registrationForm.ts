// A new person on this phone. What is done folds into its line of the summary and leaves room for what comes next.
import { html, nothing } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { Divor_maxpin } from '../core/constants'
import { function_deviceinfox } from '../core/device/info'
import { joinNonEmpty } from '../core/formats/joinNonEmpty'
import { Function_Lang_sex, Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen } from '../core/navigation'
import { pinMismatchText } from '../core/pinMismatchText'
import { ask } from '../core/request/ask'
import { restoredState } from '../core/request/unsavedInput'
import { showPage } from '../core/reveal'
import { draw } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { button, codeInput, field, pageFooter, showPressedThen } from '../core/ui'
import { birthDate, sexChoice } from '../core/ui/birthDate'
import { consentCheckboxes, directionClass, hasConsented } from '../core/ui/legal'
import { redactionMark } from '../core/ui/redactionMark'
import { textOrVide } from '../core/wire/codec'
import { CompteUser_NewInscription, userRegisteredCode } from '../core/wire/deviceUsers'
import { function_goto_UserLogin, keepProfile, portrait, thisPhone } from './deviceUser'
import { reopenIfOnScreen } from './isStillOnScreen'
import { isName, nameError } from './names'
import { focusOn } from './pinBox'

const personal = ['perinom', 'name', 'datenaissance', 'sex'] as const
type Asked = Record<(typeof personal)[number], string>

const comma = { fr: ', ', ar: '، ', en: ', ' }

const messageId = 'Page_inscrption_MSG'

const message = (name: string, text: unknown) => () =>
  html`
  <section id=${messageId} class="pin_box">
    <div class="pin_person">${portrait({ avatar: '', name })}<strong>${name}</strong></div>
    <p>${Lang_txt_G[txtG.accountCreatedToday]}</p>
    <p>${text}</p>
  </section>`

interface Registration {
  asked: Asked
  /** Whether the summary tells the number and the address that belong to this phone. */
  contacts: () => boolean
  /** Takes the place of the form when the new person can't enter yet. */
  show: (message: () => unknown) => void
}

export const registrationForm = ({ asked, contacts, show }: Registration) => {
  const values = { perinom: '', name: '', day: '', month: '', year: '', sex: '', pin: '' }
  let folded = false
  let sent = false
  /** The PIN, until it is typed again. Each time it is typed into new boxes. */
  let first = { pin: '' }
  let differs = false

  const isAsked = (name: keyof Asked) => asked[name] === '2'
  const given = {
    perinom: () => isName(values.perinom),
    name: () => isName(values.name),
    datenaissance: () => Boolean(values.day && values.month && values.year),
    sex: () => values.sex !== '',
  }
  const complete = () => personal.every(name => !isAsked(name) || given[name]())

  const names = () => (['perinom', 'name'] as const).filter(isAsked).map(name => values[name])

  const type = (name: 'perinom' | 'name') => (typed: string) => {
    values[name] = typed
    draw()
  }

  /** The last choice can end the personal part; a name can't, since nobody knows when it is fully typed. */
  const choose = (name: 'day' | 'month' | 'year' | 'sex') => (chosen: string) => {
    // Whoever finds here again what they had typed may have come back for a slip.
    const corrects = complete() || restoredState.fillNextField !== undefined
    values[name] = chosen
    folded = !corrects && personal.every(isAsked) && complete()
    draw()
    if (folded) focusOn('input_pin')
  }

  const function_new_inscription = async ({ day, month, year, ...person }: typeof values) => {
    showPage(false)
    const { user } = await ask(
      CompteUser_NewInscription,
      () => ({
        ...thisPhone(),
        ...person,
        datenaissance: { day, month, year },
        platform: function_deviceinfox(0),
        city: persistent.city,
        district: persistent.district,
      }),
      { codes: [userRegisteredCode] },
    )
    const name = `${person.perinom} ${person.name}`
    if (user.ActiveCompte === '1') {
      keepProfile({ avatar: '', name })
      return function_goto_UserLogin(user.id)
    }
    if (user.ActiveCompte === '0') {
      show(
        message(name, html`${Lang_txt_G[txtG.pleaseWait]}<br><strong>${Lang_txt_G[txtG.awaitingActivation]}</strong>`),
      )
      reopenIfOnScreen(messageId, 10_000)
    } else {
      show(message(name, Lang_txt_G[txtG.accountClosed]))
      persistent.startScreen = ''
      openScreen('index', { after: 10_000 })
    }
    showPage(true)
  }

  const submit = () => {
    if (sent) return
    sent = true
    setTimeout(function_new_inscription, 400, { ...values })
  }

  const summary = () => {
    const contact = (value: string) => contacts() && textOrVide.read(value)
    const rows = [
      [Lang_txt_G[txtG.phoneNumber], contact(persistent.phoneNumber)],
      [Lang_txt_G[txtG.emailAddress], contact(persistent.email)],
      [Lang_txt_G[txtG.name], folded && joinNonEmpty(localized(comma), values.name.trim(), values.perinom)],
      [
        Lang_txt_G[txtG.birthDate],
        folded && given.datenaissance() && [values.day, values.month, values.year].join('/'),
      ],
      [Lang_txt_G[txtG.sex], folded && values.sex && Function_Lang_sex(values.sex)],
      [Lang_txt_G[txtG.pin], values.pin && redactionMark('•'.repeat(Divor_maxpin))],
    ] as const
    const shown = rows.filter(([, value]) => value)
    if (!shown.length) return nothing
    return html`
      <dl id="divtxt_infoplus" class="card ${directionClass()}">
        ${shown.map(([label, value]) => html`<div><dt>${label}</dt><dd><bdi>${value}</bdi></dd></div>`)}
      </dl>`
  }

  const about = () => html`
    <div id="infoplus" ?hidden=${folded || !personal.some(isAsked)}>
      ${field({
        id: 'input_infoperinom',
        label: Lang_txt_G[txtG.firstName],
        autocomplete: 'given-name',
        value: values.perinom,
        error: nameError(values.perinom, names()),
        onInput: type('perinom'),
        hidden: !isAsked('perinom'),
      })}
      ${field({
        id: 'input_infoname',
        label: Lang_txt_G[txtG.lastName],
        autocomplete: 'family-name',
        value: values.name,
        error: nameError(values.name, names()),
        onInput: type('name'),
        hidden: !isAsked('name'),
      })}
      ${birthDate({
        id: 'id_afiche_datenaissance',
        choicesId: 'input_infodatenaissance',
        value: values,
        onChange: (part, chosen) => choose(part)(chosen),
        hidden: !isAsked('datenaissance'),
      })}
      <div id="id_afiche_sex" ?hidden=${!isAsked('sex')}>
        ${sexChoice({ id: 'input_sex', value: values.sex, onChange: choose('sex') })}
      </div>
    </div>`

  const beginPin = () => {
    if (folded) return
    folded = true
    draw()
  }

  const typePin = (typed: string) => {
    differs = first.pin !== '' && typed !== first.pin
    if (typed === first.pin) values.pin = typed
    first = { pin: first.pin ? '' : typed }
    draw()
    focusOn('input_pin')
  }

  const pin = () => html`
    <div id="id_afiche_pin" class="new_pin" ?hidden=${!complete() || values.pin !== ''} @input=${beginPin}>
      <p>${first.pin ? Lang_txt_G[txtG.repeatPin] : Lang_txt_G[txtG.choosePin]}</p>
      ${keyed(
        first,
        codeInput({
          id: 'input_pin',
          length: Divor_maxpin,
          secret: true,
          label: Lang_txt_G[first.pin ? txtG.repeatPin : txtG.pin],
          error: differs && pinMismatchText(),
          onComplete: typePin,
        }),
      )}
    </div>`

  /** Whoever comes back corrects what was folded away. They may be somebody else by now, who needs a PIN of their own. */
  const comeBack = () => {
    folded = false
    differs = false
    first = { pin: '' }
    values.pin = ''
  }

  const view = () => html`
    <section id="Page_inscrption">
      <h2 id="txt_2">${Lang_txt_G[txtG.completeAllFields]}</h2>
      ${summary()} ${about()} ${pin()} ${consentCheckboxes(draw)}
    </section>
    ${
      hasConsented() && values.pin
        ? pageFooter(button(Lang_txt_G[txtG.register], showPressedThen(submit), { id: 'idInscrption' }), {
            id: 'idInscrption_checkbox',
          })
        : nothing
    }`

  return Object.assign(view, { comeBack })
}
