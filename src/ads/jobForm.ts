// The form for a job ad.
import { html } from 'lit-html'
import { live } from 'lit-html/directives/live.js'
import { capitalize } from '../core/formats/capitalize'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { ask } from '../core/request/ask'
import { session } from '../core/storage/stores'
import { card, select } from '../core/ui'
import { finalChoiceText } from '../core/ui/finalChoiceText'
import { firstStepCodec, jobVerbs, type OwnAd } from '../core/wire/ads'
import type { ItemForm } from '../items/publication'
import { styles } from '../items/textCard'
import { adLifetimeOf, updateAd } from './ad'
import { createCityField, createContactFields, descriptionField } from './fields'

const needed = {
  fr: 'Saisissez au moins trois caractères.',
  ar: 'مطلوب: ثلاثة أحرف على الأقل.',
  en: 'Type at least three characters.',
}
const colour = { fr: 'Couleur', ar: 'اللون', en: 'Color' }

const stylePicker = (chosen: string, choose: (style: string) => void) => html`
  <div class="style_picker" role="radiogroup" aria-label=${localized(colour)}>
    ${styles.map(
      style => html`
        <label class="anonnce_style_${style}" id="anonncestyle_${style}">
          <input type="radio" name="style" value=${style} .checked=${live(style === chosen)} @change=${() => choose(style)}>
          <span>${style}</span>
        </label>`,
    )}
  </div>`

export const createJobForm = (): ItemForm<OwnAd> => {
  const kinds: string[] = [Lang_txt[txt.job], Lang_txt[txt.training], Lang_txt[txt.generalAnnouncement]]
  let title: string = Lang_txt[txt.job]
  let text = ''
  let style = '1'
  /** The ad that is being edited, if any. Its title can't be changed. */
  let saved: OwnAd | undefined
  const contact = createContactFields()
  const city = createCityField()

  const ad = () => ({ title, description: text, figure: style || '1', city: city.value(), ...contact.values() })

  return {
    fill: ad => {
      saved = ad
      title = ad.title
      text = ad.description
      style = Number(ad.figure) ? ad.figure : ''
      contact.fill(ad)
      city.fill(ad)
    },
    // Clear the card preview that the previous new ad may have left.
    load: async () => {
      session.jobAdLook = ''
      session.jobAdCard = ''
      session.jobAdText = ''
    },
    add: options => {
      session.jobAdLook = 'DifoAnnonnce'
      session.jobAdCard = firstStepCodec.write({ title, style, city: city.value() })
      session.jobAdText = text
      return ask(jobVerbs.Article_add, () => ({ ad: ad(), autoTimeDell: adLifetimeOf('JOBESTAGE') }), options)
    },
    values: ad,
    edit: (id, save) => updateAd(jobVerbs, id, save, contact.values),
    view: tried => [
      card([
        saved
          ? html`<h2 id="txt_i3">${title}</h2>`
          : select({
              id: 'txt_i3',
              label: Lang_txt[txt.title],
              // Use the index instead of the text, so that the choice is kept when the user changes the language.
              value: `${kinds.indexOf(title)}`,
              options: kinds.map((label, at) => ({ value: `${at}`, label })),
              hint: finalChoiceText(),
              onChange: at => {
                title = kinds[Number(at)] ?? title
              },
            }),
        city.view(),
        html`
          <div class="styled anonnce_style_${style || '1'}">
            ${descriptionField(
              text,
              typed => {
                text = typed
              },
              {
                placeholder: capitalize(Lang_txt[txt.description]),
                error: tried && text.trim().length < 3 && localized(needed),
              },
            )}
          </div>`,
        stylePicker(style, chosen => {
          style = chosen
        }),
      ]),
      contact.view(tried),
    ],
  }
}
