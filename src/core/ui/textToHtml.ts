// Converts the texts of users and servers to HTML.
import { html } from 'lit-html'

/**
 * Matches numbers of several groups, such as "+212 661-223344", "12 500", "REF-2024/17" or "0661223344@example.com", but not the
 * "30-12" in "08:30-12:00".
 */
const groupedNumber = /((?<!\w|\d:)[+\w-]*\d(?:[ .()/-]{0,2}\d){3,}\b(?!:\d)(?:@\S+)?)/

/** In Arabic texts, browsers would show "06 12 34 56 78" as "78 56 34 12 06", so marks such numbers as left-to-right. */
export const markNumbersAsLtr = (text: string): unknown[] =>
  // `split` returns the numbers in every second place, because the pattern is in brackets.
  text.split(groupedNumber).map((part, index) => (index % 2 ? html`<bdo dir="ltr">${part}</bdo>` : part))

/** Converts a text with line breaks or `<br>`. */
export const lineBreaksToHtml = (text: string): unknown[] =>
  text.split(/\r?\n|<br\s*\/?>/i).map((line, index) => [index ? html`<br>` : '', markNumbersAsLtr(line.trim())])
