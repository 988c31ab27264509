// The start screen that patients see in the patient area.
import { html, nothing } from 'lit-html'
import './patients.css'
import { openExternalPage } from '../../core/device/links'
import { Lang_txt_G, localized } from '../../core/langjs'
import * as txtG from '../../core/langjs/txtG'
import { defineScreen } from '../../core/screen'
import { persistent } from '../../core/storage/stores'
import { userStorage } from '../../core/storage/userStorage'
import { avatar, card, type ImageUrl, iconButton, row, tile, tileGrid, uiText } from '../../core/ui'
import { optional, text } from '../../core/wire/codec'
import { practiceCard } from '../../core/wire/configuration'

const { name: practiceName = '', address = '', site = '' } = optional(practiceCard).read(persistent.practiceCard) ?? {}
const website = site.replace(/^https?:\/\//i, '')
const background = text.read(persistent.practiceBackground)

/** None of these services exists yet. The keys are the names of their pictures. */
const services = {
  rendezvous: { fr: 'Rendez-vous', ar: 'المواعيد', en: 'Appointments' },
  annonce: { fr: 'Annonces', ar: 'الإعلانات', en: 'Announcements' },
  fichemedical: { fr: 'Fiche médicale', ar: 'الملف الطبي', en: 'Medical record' },
  facturation: { fr: 'Facturation', ar: 'الفواتير', en: 'Billing' },
  ai: { fr: 'Test IA', ar: 'اختبار بالذكاء الاصطناعي', en: 'AI test' },
}
const websiteLabel = { fr: 'Site web', ar: 'الموقع الإلكتروني', en: 'Website' }
const onDutyLabel = { fr: 'Dentiste de garde', ar: 'الطبيب المناوب', en: 'On-call dentist' }

const servicePicture = (name: string): ImageUrl => `photo/patientdentiste/${name}.png`
/** For the buttons of services that don't exist yet. */
const doNothing = () => {}

const practiceHeader = () => {
  const nameWithTitle = practiceName && html`<bdi>Dr.</bdi>&nbsp;${practiceName}`
  return card(
    row({
      leading: html`<span id="imgavatar_info_Patientdentiste">${avatar(userStorage.practiceLogo)}</span>`,
      title: html`<span id="name_info_Patientdentiste" role="heading" aria-level="1">${nameWithTitle}</span>`,
      text: html`<span id="adress_info_Patientdentiste">${address}</span>`,
      // The app can't contact the practice yet.
      trailing: [
        iconButton('whatsapp', Lang_txt_G[txtG.whatsapp], doNothing, { unavailable: true }),
        iconButton('phone', Lang_txt_G[txtG.practicePhone], doNothing, { unavailable: true }),
      ],
    }),
    { class: 'own_practice' },
  )
}

const removeBrokenImage = ({ target }: Event) => (target as Element).remove()

const websiteTile = () =>
  tile({
    icon: servicePicture('website'),
    label: localized(websiteLabel),
    onTap: () => openExternalPage(`https://${website}`),
  })

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  view: () => html`
    ${practiceHeader()}
    <section class="patient_space">
      ${background ? html`<img src=${background} alt="" @error=${removeBrokenImage}>` : nothing}
      ${tileGrid([
        ...Object.entries(services).map(([name, label]) =>
          tile({ icon: servicePicture(name), label: localized(label), unavailable: true, onTap: doNothing }),
        ),
        website ? websiteTile() : nothing,
      ])}
    </section>
    <footer id="PERMANENCE" class="on_duty">
      ${row({ leading: servicePicture('permanence'), title: localized(onDutyLabel), text: uiText('unavailable') })}
    </footer>`,
})
