// Titles for the two steps of creating an item: entering its text, and adding photos.
import { html } from 'lit-html'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { labelWithScreenReaderText, partOfTotalText } from '../core/ui'

export const newItemStepTitle = (step: 1 | 2) => ({
  title: () => labelWithScreenReaderText(Lang_txt[txt.createNew], partOfTotalText(step, 2)),
  // Screen readers already read "1 of 2" in the title.
  subtitle: html`<span aria-hidden="true">${step}/2</span>`,
})
