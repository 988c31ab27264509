// Sets the text of a field. Without this directive, the browser would move the caret to the end whenever the screen
// corrects the typed text. In these examples, "|" is the caret, and the screen removes the letter:
//
//   12|3a   becomes 12|3    the text before the caret is the same, so the caret keeps its distance from the beginning
//   12a|34  becomes 12|34   otherwise, it keeps its distance from the end
import { noChange } from 'lit-html'
import { Directive, directive, type PropertyPart } from 'lit-html/directive.js'
import { toLatinDigits } from '../formats/digits'

const caretAfterCorrection = (caret: number, previousText: string, text: string) => {
  // Converting Arabic digits to Latin ones doesn't count as a change.
  const textBeforeCaret = toLatinDigits(previousText.slice(0, caret))
  const isSameBeforeCaret = toLatinDigits(text).startsWith(textBeforeCaret)
  const lengthAfterCaret = previousText.length - caret
  return isSameBeforeCaret ? caret : Math.max(0, text.length - lengthAfterCaret)
}

export const valueKeepingCaret = directive(
  class extends Directive {
    override render(value: string): unknown {
      return value
    }

    override update({ element }: PropertyPart, [value]: [string]) {
      const input = element as HTMLInputElement
      const { value: previousValue, selectionEnd: caret } = input
      if (value === previousValue) return noChange
      input.value = value
      if (caret !== null && caret < previousValue.length) {
        const newCaret = caretAfterCorrection(caret, previousValue, value)
        input.setSelectionRange(newCaret, newCaret)
      }
      return noChange
    }
  },
)
