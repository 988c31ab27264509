// The form for a job ad. Its text is written on the background colour of the ad's card.
import { html } from 'lit-html'
import { live } from 'lit-html/directives/live.js'
import { capitalize } from '../core/formats/strings'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { card, select } from '../core/ui'
import type { AdInput, OwnAd } from '../core/wire/ads'
import type { ItemForm } from '../items/publication'
import { textCardColours } from '../items/textCard'
import { adSettings } from './adPublication'
import { createCityField, createContactFields, descriptionField } from './formFields'
import { clearJobPreview, storeJobPreview } from './jobCard'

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

export const jobAdForm = (ad?: OwnAd): ItemForm<AdInput> => {
  if (!ad) clearJobPreview()
  const adTypes = [Lang_txt[txt.job], Lang_txt[txt.training], Lang_txt[txt.generalAnnouncement]]
  // Changing these variables doesn't redraw the screen, because the form's screen does so after each change.
  /** An index of `adTypes`. */
  let selectedType = 0
  let description = ad?.description ?? ''
  /** Saved ads can lack a colour: it is then missing or "0". */
  let colour = Number(ad?.figure) ? (ad as OwnAd).figure : '1'
  const contactFields = createContactFields(ad)
  const cityField = createCityField(ad)

  /** A new ad's type, such as "Job", becomes its title, which can't be changed afterwards. */
  const title = () => ad?.title ?? adTypes[selectedType] ?? ''
  const isDescriptionLongEnough = () => description.trim().length >= 3

  const typeSelect = () =>
    select({
      id: 'txt_i3',
      label: Lang_txt[txt.title],
      // An index still fits when the app restores the selection after the user has changed the language.
      value: `${selectedType}`,
      options: adTypes.map((label, index) => ({ value: `${index}`, label })),
      onChange: index => {
        selectedType = Number(index)
      },
    })

  const onDescriptionInput = (typed: string) => {
    description = typed
  }

  return {
    enablesSave: isDescriptionLongEnough,
    canSave: isDescriptionLongEnough,
    storePreview: () => storeJobPreview({ title: title(), description, colour, city: cityField.value() }),
    values: () => ({
      title: title(),
      description,
      // The servers' name for the colour of a job ad.
      figure: colour,
      city: cityField.value(),
      ...contactFields.values(),
    }),
    toRequestValues: input => ({ ad: input, lifetime: adSettings('JOBESTAGE').lifetime }),
    view: () => [
      card([
        ad ? html`<h2 id="txt_i3">${ad.title}</h2>` : typeSelect(),
        cityField.view(),
        html`
          <div class="styled anonnce_style_${colour}">
            ${descriptionField(description, onDescriptionInput, capitalize(Lang_txt[txt.description]))}
          </div>`,
        colourPicker(colour, selectedColour => {
          colour = selectedColour
        }),
      ]),
      contactFields.view(),
    ],
  }
}
