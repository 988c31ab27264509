// Saves contacts, opens WhatsApp and shares the app. Screens call these functions through `mainWindow()`, because on phones,
// Capacitor's plugins work only in the shell's window.
import { appName, appStorePage } from '../core/constants'
import { saveContact } from '../core/device/contacts'
import { openExternalPage, shareLink } from '../core/device/links'
import { toInternationalNumber } from '../core/formats/phoneNumbers'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { findContentFrame } from '../core/shell'
import { announce } from '../core/ui/screenReaders'
import { uiText } from '../core/ui/texts/uiTexts'

export const openWhatsApp = (number: string, encodedText: string): void => {
  openExternalPage(`https://wa.me/${toInternationalNumber(number)}?text=${encodedText}`)
}

/** Saves a contact on the phone, for example "Plumber : Ali". The icon on the button then shows whether this has worked. */
export const addContact = async (kind: string, name: string, number: string, iconId: string): Promise<void> => {
  const isSaved = await saveContact(`${kind} : ${name}`, number).then(
    () => true,
    () => false,
  )
  announce(uiText(isSaved ? 'done' : 'error'))
  const icon = findContentFrame()?.contentDocument?.getElementById(iconId) as HTMLImageElement | null | undefined
  if (icon) icon.src = isSaved ? 'img/svg/check3.svg' : 'img/svg/Close1.svg'
}

export const shareApp = (): Promise<void> => shareLink(`${Lang_txt_G[txtG.appDownloadLink]} ${appName}`, appStorePage)
