// The home of a patient, in the space that their practice keeps for them.
import { html, nothing } from 'lit-html'
import './patients.css'
import { openExternalPage } from '../../core/device/links'
import { Lang_txt_G, localized } from '../../core/langjs'
import * as txtG from '../../core/langjs/txtG'
import { defineScreen } from '../../core/screen'
import { persistent } from '../../core/storage/stores'
import {
  avatar,
  card,
  defaultAvatar,
  type ImageUrl,
  iconButton,
  iconOrImage,
  row,
  tile,
  tileGrid,
  uiText,
} from '../../core/ui'
import { textOrVide } from '../../core/wire/codec'
import { practiceCard } from '../../core/wire/configuration'

const info = textOrVide.read(persistent.practiceCard)
const { name, address, site } = practiceCard.read(info)
/** Some practices write it as their browser shows it. */
const website = textOrVide.read(site).replace(/^https?:\/\//i, '')
const background = textOrVide.read(persistent.practiceBackground)

/** Each with the name of its picture. */
const services = {
  fr: {
    rendezvous: 'Rendez-vous',
    annonce: 'Annonces',
    fichemedical: 'Fiche médicale',
    facturation: 'Facturation',
    ai: 'Test IA',
  },
  ar: {
    rendezvous: 'المواعيد',
    annonce: 'الإعلانات',
    fichemedical: 'الملف الطبي',
    facturation: 'الفواتير',
    ai: 'اختبار بالذكاء الاصطناعي',
  },
  en: {
    rendezvous: 'Appointments',
    annonce: 'Announcements',
    fichemedical: 'Medical record',
    facturation: 'Billing',
    ai: 'AI test',
  },
}

const words = {
  fr: { website: 'Site web', onDuty: 'Dentiste de garde' },
  ar: { website: 'الموقع الإلكتروني', onDuty: 'الطبيب المناوب' },
  en: { website: 'Website', onDuty: 'On-call dentist' },
}

const picture = (name: string): ImageUrl => `photo/patientdentiste/${name}.png`
const nothingYet = () => {}

const practice = () =>
  card(
    row({
      leading: html`
        <span id="imgavatar_info_Patientdentiste">
          ${avatar('', textOrVide.read(persistent.practiceLogo) || defaultAvatar)}
        </span>`,
      title: html`<span id="name_info_Patientdentiste" role="heading" aria-level="1">${info && html`<bdi>Dr.</bdi>&nbsp;${name}`}</span>`,
      text: html`<span id="adress_info_Patientdentiste">${info && textOrVide.read(address)}</span>`,
      trailing: [
        iconButton('whatsapp', Lang_txt_G[txtG.whatsapp], nothingYet, { unavailable: true }),
        iconButton('phone', Lang_txt_G[txtG.practicePhone], nothingYet, { unavailable: true }),
      ],
    }),
    { class: 'own_practice' },
  )

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  view: () => html`
    ${practice()}
    <section class="patient_space">
      ${background ? html`<img src=${background} alt="" @error=${({ target }: Event) => (target as Element).remove()}>` : nothing}
      ${tileGrid([
        ...Object.entries(localized(services)).map(([name, label]) =>
          tile({ icon: picture(name), label, unavailable: true, onTap: nothingYet }),
        ),
        website
          ? tile({
              icon: picture('website'),
              label: localized(words).website,
              onTap: () => openExternalPage(`https://${website}`),
            })
          : nothing,
      ])}
    </section>
    <footer id="PERMANENCE" class="on_duty">
      ${iconOrImage(picture('permanence'), 44)}
      <p><strong>${localized(words).onDuty}</strong><br>${uiText('unavailable')}</p>
    </footer>`,
})
