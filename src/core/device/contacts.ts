// What is saved among the phone's contacts.
import { Capacitor } from '@capacitor/core'
import { removeTrunkZero } from '../formats/digits'

const plain = (text: string) => text.replace(/[\\;,]/g, '\\$&').replace(/\s+/g, ' ')

export const toVCard = (name: string, number: string) =>
  [
    'BEGIN:VCARD',
    'VERSION:3.0',
    `N:${plain(name)};;;;`,
    `FN:${plain(name)}`,
    `TEL;TYPE=CELL,PREF:${plain(removeTrunkZero(number))}`,
    'END:VCARD',
    '',
  ].join('\r\n')

/** Saves a contact with one mobile number. A browser has no contacts: it gets a card to open with them. */
export const saveContact = async (name: string, number: string) => {
  if (Capacitor.isNativePlatform()) {
    const { Contacts, PhoneType } = await import('@capacitor-community/contacts')
    const phones = [{ type: PhoneType.Mobile, number: removeTrunkZero(number), isPrimary: true }]
    await Contacts.createContact({ contact: { name: { given: name }, phones } })
    return
  }
  const link = document.createElement('a')
  link.href = URL.createObjectURL(new Blob([toVCard(name, number)], { type: 'text/vcard' }))
  link.download = 'contact.vcf'
  link.click()
}
