// What concerns the web site of the appointment service: the address of the practice's public page, patients' comments, which appear
// there once the practice has accepted them, and the browsers in which users are signed in.
import { html, nothing } from 'lit-html'
import { openExternalPage } from '../../core/device/links'
import { Lang_txt, Lang_txt_G } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { openScreen, pressEffectMs } from '../../core/navigation'
import {
  avatar,
  button,
  card,
  lineBreaksToHtml,
  loadingMessage,
  oneAtATime,
  row,
  tapHandlerWithPressEffect,
} from '../../core/ui'
import {
  approveCommentRequest,
  deleteCommentRequest,
  fetchPublicPageAddressRequest,
  listCommentsRequest,
  listSignedInBrowsersRequest,
} from '../../core/wire/appointments'
import type { ResponseOf } from '../../core/wire/verb'
import {
  appointmentsHeader,
  changeAndReloadButton,
  defineAppointmentsScreen,
  entryList,
  fetchFromAppointmentService,
  saveChange,
  serviceAccountId,
} from './appointmentsSection'

// ---- The public page ----

let address = ''

const openPublicPage = tapHandlerWithPressEffect(() => setTimeout(openExternalPage, pressEffectMs, `http://${address}`))

const addressCard = () =>
  card(
    html`
      <h2 id="txt_websitelink">${Lang_txt[txt.pageLink]}</h2>
      ${button(html`<bdi>${address}</bdi>`, openPublicPage, { id: 'idlist_websitelink', icon: 'link' })}`,
    { id: 'page_websitelink' },
  )

export const publicPage = defineAppointmentsScreen({
  load: async () => {
    address = (await fetchFromAppointmentService(fetchPublicPageAddressRequest)).content
    // Without a public page, return to the start screen of the section.
    if (!address) openScreen('HomeAplication_p5', { target: 'content', delayMs: pressEffectMs })
  },
  view: () => [appointmentsHeader('websitelink'), address ? addressCard() : loadingMessage()],
})

// ---- Patients' comments ----

type Comment = ResponseOf<typeof listCommentsRequest>['content'][number]

const commentCard = ({ id, date, approved, author, words }: Comment) => {
  const getValues = () => ({ id, account: serviceAccountId })
  const deleteComment = oneAtATime(() => saveChange(deleteCommentRequest, getValues))
  const approveComment = oneAtATime(() => saveChange(approveCommentRequest, getValues))
  return card(
    html`
      ${row({ leading: avatar(), title: author, text: date })}
      <p>${lineBreaksToHtml(words)}</p>
      <div class="part_actions">
        ${changeAndReloadButton(Lang_txt_G[txtG.remove], author, deleteComment, { kind: 'secondary', icon: 'trash' })}
        ${approved ? nothing : changeAndReloadButton(Lang_txt[txt.accept], author, approveComment, { icon: 'check' })}
      </div>`,
    { id: `afichePro_${id}`, class: approved ? 'part_entry' : 'part_entry marked_entry' },
  )
}

let comments: Comment[] | undefined

export const patientComments = defineAppointmentsScreen({
  load: async () => {
    comments = (await fetchFromAppointmentService(listCommentsRequest)).content
  },
  view: () => [
    appointmentsHeader('comments', comments?.filter(({ approved }) => !approved).length),
    entryList(comments, commentCard, Lang_txt[txt.noWaitingAppointments]),
  ],
})

// ---- Browsers ----

type Browser = ResponseOf<typeof listSignedInBrowsersRequest>['content'][number]

const browserCard = ({ id, date, user, ip }: Browser) =>
  card(row({ leading: 'img/webp/admin-settings-male-80x80.png', title: user, text: html`${date}<br>IP : ${ip}` }), {
    id: `afichePro_${id}`,
  })

let browsers: Browser[] | undefined

export const signedInBrowsers = defineAppointmentsScreen({
  load: async () => {
    browsers = (await fetchFromAppointmentService(listSignedInBrowsersRequest)).content
  },
  view: () => [
    appointmentsHeader('connecteddevices', browsers?.length),
    entryList(browsers, browserCard, Lang_txt[txt.noConnectedDevices]),
  ],
})

// Exported under the name that the platform's documentation uses.
export { openPublicPage as fonction_sitego }
