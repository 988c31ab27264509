// A contact goes to the phone's contacts as a card, which the phone offers to save.
import { Capacitor } from '@capacitor/core'

const plain = (text: string) => text.replace(/[\\;,]/g, '\\$&').replace(/\s+/g, ' ')

export const contactCard = (name: string, number: string) =>
  [
    'BEGIN:VCARD',
    'VERSION:3.0',
    `N:${plain(name)};;;;`,
    `FN:${plain(name)}`,
    `TEL;TYPE=CELL,PREF:${plain(number)}`,
    'END:VCARD',
    '',
  ].join('\r\n')

export const saveContact = async (name: string, number: string) => {
  const card = contactCard(name, number)
  if (Capacitor.isNativePlatform()) {
    const [{ Directory, Encoding, Filesystem }, { Share }] = await Promise.all([
      import('@capacitor/filesystem'),
      import('@capacitor/share'),
    ])
    const file = { path: 'contact.vcf', data: card, directory: Directory.Cache, encoding: Encoding.UTF8 }
    const { uri } = await Filesystem.writeFile(file)
    await Share.share({ files: [uri] })
    return
  }
  const link = document.createElement('a')
  link.href = URL.createObjectURL(new Blob([card], { type: 'text/vcard' }))
  link.download = 'contact.vcf'
  link.click()
}
