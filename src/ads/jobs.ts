// Job ads, from people who look for work or staff. Their text is shown on a coloured card, so they need no photo.
import { html, nothing, type TemplateResult } from 'lit-html'
import { live } from 'lit-html/directives/live.js'
import { cleanText } from '../core/formats/filters'
import { capitalize } from '../core/formats/strings'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { cityName } from '../core/lists/citySelect'
import { redrawScreen } from '../core/screen'
import { session } from '../core/storage/stores'
import { button, card, field, markNumbersAsLtr, select } from '../core/ui'
import { photoGallery } from '../core/ui/photoGallery'
import { type Ad, type AdInput, type AdRow, jobAdRequests, type OwnAd, type OwnAdRow } from '../core/wire/ads'
import { separatedTexts } from '../core/wire/codec'
import { jobRights } from '../core/wire/rights'
import type { ItemForm } from '../items/publication'
import { textCard, textCardColours } from '../items/textCard'
import { cityTag, ownAdDetailsCard } from './adDetails'
import { type AdItemKind, type AdPublication, advertiserPlace, commonFields, professionalPlace } from './adPublication'
import { createCityAndContactFields } from './cityAndContactFields'

// ---- The card in lists, and the ad's page. The servers call the colour of a job ad `figure`. ----

const jobCard = (ad: Omit<AdRow, 'id' | 'time'>) => html`
  <span class="ad_card">
    ${textCard(ad.description ?? '', ad.figure, ad.photo)}
    <span class="ad_card_text">
      <span class="ad_title">${markNumbersAsLtr(ad.title)}</span> <span class="ad_date">${ad.date}</span> ${cityTag(ad.city)}
    </span>
  </span>`

/** Next to a photo, the text always has the first of the seven colours. */
const textBesidePhoto = ({ description = '', photo, figure }: Pick<OwnAdRow, 'description' | 'photo' | 'figure'>) =>
  textCard(description, photo ? '1' : figure)

const ownJobCard = (ad: OwnAdRow) => html`
  <span class="ad_card own">
    ${ad.photo ? html`<img src=${ad.photo} alt="" loading="lazy">` : nothing}
    <span class="ad_card_text">
      <span class="ad_title">${markNumbersAsLtr(ad.title)}</span> ${cityTag(ad.city)} ${textBesidePhoto(ad)}
    </span>
  </span>`

const jobContent = (ad: Ad | OwnAd) => html`
  <h2 id="txt_name" class="ad_name">${markNumbersAsLtr(ad.title)}</h2>
  <div class="job_ad_text">${textBesidePhoto(ad)}</div>
  ${ad.photo ? photoGallery({ name: ad.title, pictures: [ad.photo, ...ad.photos] }) : nothing}`

// ---- The form. The text is written on the background colour of the ad's card. ----

const colourLabel = { fr: 'Couleur', ar: 'اللون', en: 'Color' }

/** The platform spells the class `anonnce_style_`, but the id `anonncestyle_`. */
const colourPicker = (selectedColour: string, onSelect: (colour: string) => void) => html`
  <div class="style_picker" role="radiogroup" aria-label=${localized(colourLabel)}>
    ${textCardColours.map(
      colour => html`
        <label class="anonnce_style_${colour}" id="anonncestyle_${colour}">
          <input type="radio" name="style" value=${colour} .checked=${live(colour === selectedColour)} @change=${() => onSelect(colour)}>
          <span>${colour}</span>
        </label>`,
    )}
  </div>`

/** The fields only change variables, because the form's screen redraws itself after each change. */
const createJobForm = (ad?: OwnAd): ItemForm<AdInput> => {
  const adTypes: string[] = [Lang_txt[txt.job], Lang_txt[txt.training], Lang_txt[txt.generalAnnouncement]]
  /** The type of the ad, in the author's language. It can't be changed afterwards. */
  let title = ad?.title ?? Lang_txt[txt.job]
  let description = ad?.description ?? ''
  /** Saved ads can lack a colour: it is then missing or "0". */
  let colour = ad && Number(ad.figure) ? ad.figure : '1'
  const { citySelect, contactsCard, cityAndContacts } = createCityAndContactFields(ad)

  const typeSelect = () =>
    select({
      id: 'txt_i3',
      label: Lang_txt[txt.title],
      // A number still fits when the app restores the selection after the user has changed the language.
      value: `${adTypes.indexOf(title)}`,
      options: adTypes.map((type, index) => ({ value: `${index}`, label: type })),
      onChange: index => {
        title = adTypes[Number(index)] ?? title
      },
    })

  const values = () => ({ title, description, figure: colour, ...cityAndContacts() })

  return {
    requiredText: () => description,
    minLength: 3,
    values,
    storePreview: () => storePreview(values()),
    view: () => [
      card([
        ad ? html`<h2 id="txt_i3">${title}</h2>` : typeSelect(),
        citySelect(),
        html`
          <div class="styled anonnce_style_${colour}">
            ${field({
              id: 'txt_i8',
              label: Lang_txt[txt.description],
              value: description,
              multiline: true,
              maxlength: 600,
              placeholder: capitalize(Lang_txt[txt.description]),
              onInput: typed => {
                description = cleanText(typed)
              },
            })}
          </div>`,
        colourPicker(colour, selectedColour => {
          colour = selectedColour
        }),
      ]),
      contactsCard(),
    ],
  }
}

// ---- The preview of a new ad's card. The form stores it for the next screen, where users can add photos. ----

const looks = { card: 'DifoAnnonnce', photos: 'FotoAnnonnce' }
const previewCodec = separatedTexts('<@>', 'title', 'figure', 'city')

const storePreview = (ad: AdInput) => {
  session.jobAdLook = looks.card
  session.jobAdCard = previewCodec.write(ad)
  session.jobAdText = ad.description
}

/** Returns undefined once the user has decided to add photos, so that the screen shows the photo slots. */
const preview = (): TemplateResult | undefined => {
  if (session.jobAdLook === looks.photos) return
  const { title, figure, city } = previewCodec.read(session.jobAdCard)
  const ad = { title, figure, city: cityName(city), description: session.jobAdText, photo: '', date: '' }
  const usePhotos = () => {
    session.jobAdLook = looks.photos
    redrawScreen()
  }
  return html`
    <h2>${Lang_txt[txt.currentOffer]}</h2>
    <div id="iddiscription">${jobCard(ad)}</div>
    ${button(Lang_txt[txt.chooseOtherImages], usePhotos, { kind: 'secondary', icon: 'images' })}`
}

// ---- The kind of ad, and where it is shown ----

const jobs: AdItemKind = {
  ...commonFields('JOBESTAGE', jobAdRequests, 'jobsConfig'),
  sectionKey: 'hasJobs',
  title: () => Lang_txt[txt.jobAds],
  picture: 'img/plus/jobestage.png',
  publicCard: jobCard,
  ownListCard: ownJobCard,
  createForm: createJobForm,
  previewWithoutPhotos: preview,
  mainContent: jobContent,
  ownPageContent: (ad: OwnAd) => html`${jobContent(ad)} ${ownAdDetailsCard(ad)}`,
}

export const advertiserPublication: AdPublication = {
  kind: jobs,
  place: advertiserPlace('JOBESTAGE', 'HomeAplication_Anonnce_jobe_stage_p1'),
}

export const professionalPublication: AdPublication = {
  kind: jobs,
  place: {
    ...professionalPlace,
    homeScreen: 'HomeAplication_p7',
    screenPrefix: 'HomeAplication_p7-JobeStageArticle_',
    requiredRight: jobRights.enter,
    photoLimit: () => 4,
  },
}
