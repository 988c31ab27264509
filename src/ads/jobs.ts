// Job ads: somebody looks for work or for people. Their words are the picture; photos are a choice.
import { html, nothing } from 'lit-html'
import { live } from 'lit-html/directives/live.js'
import { ask } from '../core/ask'
import { Lang_txt, ownWords } from '../core/langjs'
import { persistent, session } from '../core/stores'
import { button, card, field, photos, select } from '../core/ui'
import { type AdRow, jobVerbs, type OwnAd, type OwnAdRow } from '../core/wire/ads'
import { record } from '../core/wire/forms'
import { cityList } from '../core/wire/install'
import type { ItemForm, Publication } from '../items/publication'
import { styles, textCard } from '../items/textCard'
import { adKind, autoTimeDell, place } from './ad'
import { cityField, contactFields, typed } from './fields'
import { forAdvertisers, forProfessionals, withRight } from './places'

/** Left for the second step, which shows the card before anybody else sees it. */
const written = record('<@>', 'title', 'style', 'city')

const jobCard = ({ title, description = '', figure, photo, city, date }: AdRow) => html`
  <span class="ad_card">
    ${textCard(description, figure, photo)}
    <span class="ad_words">
      <span class="ad_title">${title}</span> <span class="ad_date">${date}</span> ${place(city)}
    </span>
  </span>`

const ownCard = ({ title, description = '', figure, photo, city }: OwnAdRow) => html`
  <span class="ad_card own">
    ${photo ? html`<img src=${photo} alt="" loading="lazy">` : nothing}
    <span class="ad_words">
      <span class="ad_title">${title}</span> ${place(city)} ${textCard(description, photo ? '1' : figure)}
    </span>
  </span>`

const colour = { fr: 'Couleur', ar: 'اللون', en: 'Colour' }

const stylePicker = (chosen: string, choose: (style: string) => void) => html`
  <div class="style_picker" role="radiogroup" aria-label=${ownWords(colour)}>
    ${styles.map(
      style => html`
        <label class="anonnce_style_${style}" id="anonncestyle_${style}">
          <input type="radio" name="style" value=${style} .checked=${live(style === chosen)} @change=${() => choose(style)}>
          <span>${style}</span>
        </label>`,
    )}
  </div>`

const form = (): ItemForm<OwnAd> => {
  const kinds = [Lang_txt[194], Lang_txt[195], Lang_txt[196]]
  let title: string = Lang_txt[194]
  let text = ''
  let style = '1'
  /** What an ad is about stays what it was. */
  let own: OwnAd | undefined
  const contact = contactFields('last')
  const city = cityField()

  const ad = () => ({ title, description: text, figure: style || '1', city: city.value(), ...contact.values() })

  return {
    fill: ad => {
      own = ad
      title = ad.title
      text = ad.description
      style = Number(ad.figure) ? ad.figure : ''
      contact.fill(ad)
      city.fill(ad)
    },
    ready: () => text.length >= 3,
    add: () => {
      session.temp0_page = 'DifoAnnonnce'
      session.temp1_page = written.write({ title, style, city: city.value() })
      session.temp2_page = text
      return ask(jobVerbs.Article_add, () => ({ ad: ad(), autoTimeDell: autoTimeDell('JOBESTAGE') }))
    },
    edit: id => ask(jobVerbs.myarticle_EditTxt, () => ({ id, ad: ad() })),
    view: () => [
      card([
        own
          ? html`<h2 id="txt_i3">${title}</h2>`
          : select({
              id: 'txt_i3',
              label: Lang_txt[82],
              value: title,
              options: kinds.map(kind => ({ value: kind, label: kind })),
              onChange: kind => {
                title = kind
              },
            }),
        city.view(),
        html`
          <div class="styled anonnce_style_${style}">
            ${field({
              id: 'txt_i8',
              label: Lang_txt[83],
              value: text,
              multiline: true,
              onInput: () => {
                text = typed('txt_i8', 600)
              },
            })}
          </div>`,
        stylePicker(style, chosen => {
          style = chosen
        }),
      ]),
      contact.view(),
    ],
  }
}

/** The card as others will see it, until the author wants pictures instead. */
const preview = (wantPictures: () => void) => {
  if (session.temp0_page === 'FotoAnnonnce') return
  const { title, style, city } = written.read(session.temp1_page)
  const known = cityList.read(persistent.LS_Listcity).find(({ key }) => key === city)?.label
  const choose = () => {
    session.temp0_page = 'FotoAnnonnce'
    wantPictures()
  }
  return html`
    <h2>${Lang_txt[198]}</h2>
    <div id="iddiscription">
      ${jobCard({ id: '', title, figure: style, city: known ?? city, description: session.temp2_page, photo: '', date: '', time: '' })}
    </div>
    ${button(Lang_txt[199], choose, { kind: 'secondary', icon: 'images' })}`
}

const jobs = adKind('JOBESTAGE', {
  verbs: jobVerbs,
  title: 72,
  picture: 'img/plus/jobestage.png',
  card: jobCard,
  ownCard,
  form,
  instead: preview,
  body: ({ title, description, figure, photo, photos: more }) => html`
    <h2 id="txt_name" class="ad_name">${title}</h2>
    <div class="ad_says">${textCard(description, photo ? '1' : figure)}</div>
    ${photo ? photos({ name: title, pictures: [photo, ...more] }) : nothing}`,
})

export const advertised: Publication = {
  kind: jobs,
  place: forAdvertisers('HomeAplication_Anonnce_jobe_stage_p1', { jobs: true }),
  heading: 92,
}

export const inSections: Publication = {
  kind: jobs,
  place: forProfessionals('HomeAplication_p7', '-JobeStageArticle_'),
  admits: withRight('spopannoncesemploi_ny'),
  slots: () => 4,
}
