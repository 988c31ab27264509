import { Capacitor } from '@capacitor/core'
import { removeZeroInParentheses } from '../formats/strings'

const escapeVCardText = (text: string) => text.replace(/[\\;,]/g, '\\$&').replace(/\s+/g, ' ')

/** A vCard is a file that contacts apps can import. */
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

const addToPhone = async (name: string, number: string) => {
  const { Contacts, PhoneType } = await import('@capacitor-community/contacts')
  const phones = [{ type: PhoneType.Mobile, number: removeZeroInParentheses(number), isPrimary: true }]
  await Contacts.createContact({ contact: { name: { given: name }, phones } })
}

const downloadVCard = (name: string, number: string) => {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(new Blob([toVCard(name, number)], { type: 'text/vcard' }))
  link.download = 'contact.vcf'
  link.click()
}

export const saveContact = async (name: string, number: string): Promise<void> => {
  if (Capacitor.isNativePlatform()) await addToPhone(name, number)
  else downloadVCard(name, number)
}
