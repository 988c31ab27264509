// A practice invites a patient by their phone number and a code of its own choice. With both the patient enters the space
// that the practice keeps for them.
import { html, nothing } from 'lit-html'
import { currentCountry } from '../../core/account'
import { goBack, onBackKeyDown3 } from '../../core/back'
import { isCompleteNumber, toNationalNumber, usualLengthHint } from '../../core/formats/phoneNumbers'
import { Lang_txt, Lang_txt_G, localized } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { longList } from '../../core/lists/longList'
import { openScreen, reloadScreen } from '../../core/navigation'
import { reloadWithMessage } from '../../core/reloadWithMessage'
import { ask } from '../../core/request/ask'
import { forgetTyped } from '../../core/request/unsavedInput'
import { defineScreen, draw } from '../../core/screen'
import { readScreenParams, setScreenParams } from '../../core/screenParams'
import {
  button,
  card,
  codeInput,
  emptyState,
  errorOutcome,
  field,
  labelWithContext,
  loadingState,
  type Outcome,
  outcomeButton,
  pageFooter,
  pageHeader,
  tabBar,
} from '../../core/ui'
import { outcomes } from '../../core/wire/codec'
import {
  alreadyInvitedCode,
  DENTISTEPATIENT_addnew,
  DENTISTEPATIENT_dell,
  DENTISTEPATIENT_listNotinstalle,
  type Invitation,
} from '../../core/wire/patients'
import { itemGoneCode, successCode } from '../../core/wire/responseCodes'
import { invitationCard, requirePatientsHome } from './parts'

type Panel = 'PAGE_home' | 'PAGE_list'

/** What becomes of the code; the name of the place where it is entered follows. */
const where = {
  fr: 'Choisissez un code et donnez-le à votre patient. Il le saisit sur son téléphone, sous\u00a0:',
  ar: 'اختر رمزا وأعطه لمريضك. سيدخله في هاتفه ضمن:',
  en: 'Choose a code and give it to your patient. They enter it on their own phone, under:',
}

const codeLength = 4
const { example } = currentCountry()

let panel: Panel = readScreenParams()[0] === 'PAGE_list' ? 'PAGE_list' : 'PAGE_home'
let invitations: Invitation[] | undefined
let phone = ''
let code = ''

/** The screen shows what came of it: the invitations as they stand now, or the form again. */
const next = (() => {
  const reload =
    (to: Panel, again = reloadScreen) =>
    () => {
      setScreenParams('PATIENT', to)
      again()
    }
  return {
    [outcomes.done]: reload('PAGE_list'),
    [outcomes.refused]: reload('PAGE_home', reloadWithMessage),
    [outcomes.nothingToDo]: reload('PAGE_home', reloadWithMessage),
    [errorOutcome]: reload('PAGE_list', () => reloadWithMessage(1000)),
  }
})() satisfies Partial<Record<Outcome, () => void>>

const load = async () => {
  const reply = await ask(DENTISTEPATIENT_listNotinstalle, () => ({}), { otherCode: 'leaveAccount' })
  invitations = reply.invitations
}

const isInvited = (number = '') => invitations?.some(of => toNationalNumber(of.phone) === toNationalNumber(number))

/** A colleague may have just invited them. Whoever has joined already stands among the patients, not among the invitations. */
const showKnown = async () => {
  await load()
  forgetTyped()
  if (isInvited(phone)) {
    setScreenParams('PATIENT', 'PAGE_list')
    return reloadWithMessage(undefined, 'invited')
  }
  setScreenParams('PATIENT', phone)
  openScreen('HomeAplication_p11-fichepatient_recherche', { target: 'content' })
}

/** A number that is already invited, or an invitation that is gone, is an error of its own, unless this very tap did it. */
const outcomeOf = ({ code, outcome }: { code: string; outcome: Outcome }) =>
  code === successCode || outcome === outcomes.done ? outcome : errorOutcome

const function_addnew = async () =>
  outcomeOf(
    await ask(DENTISTEPATIENT_addnew, () => ({ phone, code }), {
      codes: [successCode, alreadyInvitedCode],
      codeFallback: onBackKeyDown3,
      stateFallback: onBackKeyDown3,
    }),
  )

const function_dell = async (id: string) =>
  outcomeOf(
    await ask(DENTISTEPATIENT_dell, () => ({ id }), {
      codes: [successCode, itemGoneCode],
      codeFallback: onBackKeyDown3,
      stateFallback: onBackKeyDown3,
      savedFields: [],
    }),
  )

const form = () => html`
  ${card(
    [
      field({
        id: 'idtele',
        label: Lang_txt_G[txtG.phoneNumber],
        type: 'tel',
        inputmode: 'numeric',
        icon: 'phone',
        placeholder: example,
        value: phone,
        hint: phone && !isCompleteNumber(phone) && usualLengthHint(),
        onInput: typed => {
          phone = toNationalNumber(typed)
          draw()
        },
      }),
      html`<p class="code_label">${Lang_txt_G[txtG.secretCode]}</p>`,
      codeInput({
        id: 'idcode',
        length: codeLength,
        label: Lang_txt_G[txtG.secretCode],
        onInput: typed => {
          code = typed
          draw()
        },
      }),
      html`<p class="code_where">${localized(where)} <strong>${Lang_txt_G[txtG.patientArea].split('\n')[0]}</strong></p>`,
    ],
    { id: 'PAGE_home' },
  )}
  ${
    isCompleteNumber(phone) && code.length === codeLength
      ? pageFooter(
          outcomeButton(Lang_txt_G[txtG.addNew], function_addnew, {
            id: 'idbtnCLICK',
            icon: 'user-plus',
            afterOutcome: { ...next, [errorOutcome]: showKnown },
          }),
        )
      : nothing
  }`

const list = () => {
  if (!invitations) return loadingState()
  if (!invitations.length) {
    return emptyState(
      Lang_txt_G[txtG.nothingToDisplay],
      undefined,
      button(Lang_txt_G[txtG.addNew], show('PAGE_home'), { icon: 'user-plus' }),
    )
  }
  return html`<div id="PAGE_list">${longList(invitations, of =>
    invitationCard(
      of,
      { title: of.phone || '—', text: html`<strong>${of.name}</strong><br>${of.date}` },
      outcomeButton(labelWithContext(Lang_txt_G[txtG.remove], of.phone), () => function_dell(of.id), {
        kind: 'secondary',
        icon: 'trash',
        afterOutcome: next,
      }),
    ),
  )}</div>`
}

/** The screen begins anew where the person is. */
const show = (to: Panel) => () => {
  // The boxes of the code come back empty.
  if (to !== panel) code = ''
  panel = to
  setScreenParams('PATIENT', panel)
  draw()
}

export default defineScreen({
  window: 'framed',
  guards: [requirePatientsHome],
  load,
  // Whoever doesn't know whether it went out looks at the list first.
  reopenForm: ({ idtele }) => {
    if (!idtele || idtele.sent !== idtele.now) return
    panel = 'PAGE_list'
    if (isInvited(idtele.now)) forgetTyped()
  },
  view: () => html`
    ${tabBar(
      [
        {
          id: 'idgoto_padd',
          icon: 'plus',
          label: Lang_txt_G[txtG.addNew],
          active: panel === 'PAGE_home',
          onTap: show('PAGE_home'),
        },
        {
          id: 'idgoto_plist',
          icon: 'list',
          label: Lang_txt_G[txtG.list],
          active: panel === 'PAGE_list',
          onTap: show('PAGE_list'),
        },
      ],
      { id: 'invitation_tabs', label: Lang_txt_G[txtG.addPatient], labelsBelow: true },
    )}
    ${pageHeader(panel === 'PAGE_home' ? Lang_txt_G[txtG.addPatient] : Lang_txt[txt.addPatients], { back: goBack })}
    ${panel === 'PAGE_home' ? form() : list()}`,
})
