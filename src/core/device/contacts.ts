// Saves contacts on the phone.
import { Capacitor } from '@capacitor/core'
import { removeZeroInParentheses } from '../formats/digits'

/** Escapes the separators in a vCard value, and replaces line breaks with spaces. */
const escapeVCardText = (text: string) => text.replace(/[\\;,]/g, '\\$&').replace(/\s+/g, ' ')

/**
 * Returns a contact as a vCard, the file format that contacts apps can import. In a number like "+33 (0)6", leaves out
 * the zero, because it is only dialled within the country.
 */
export const toVCard = (name: string, number: string): string =>
  [
    'BEGIN:VCARD',
    'VERSION:3.0',
    `N:${escapeVCardText(name)};;;;`,
    `FN:${escapeVCardText(name)}`,
    `TEL;TYPE=CELL,PREF:${escapeVCardText(removeZeroInParentheses(number))}`,
    'END:VCARD',
    '',
  ].join('\r\n')

/** Adds a contact to the contacts app of the phone. */
const addToPhone = async (name: string, number: string) => {
  const { Contacts, PhoneType } = await import('@capacitor-community/contacts')
  // In a number like "+33 (0)6", the zero is only dialled within the country.
  const phones = [{ type: PhoneType.Mobile, number: removeZeroInParentheses(number), isPrimary: true }]
  await Contacts.createContact({ contact: { name: { given: name }, phones } })
}

/** Downloads a file from which contacts apps can import the contact. */
const downloadVCard = (name: string, number: string) => {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(new Blob([toVCard(name, number)], { type: 'text/vcard' }))
  link.download = 'contact.vcf'
  link.click()
}

/** Adds a contact with one mobile number to the phone's contacts. In a browser, downloads the contact as a file. */
export const saveContact = async (name: string, number: string): Promise<void> => {
  if (Capacitor.isNativePlatform()) await addToPhone(name, number)
  else downloadVCard(name, number)
}
