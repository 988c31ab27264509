// Handles the messages that the real-time server sends every few seconds: they end the session, report changed data, or announce
// notifications and advertisements.
import { isGuest } from '../core/account/currentAccount'
import { logSection, writeLog } from '../core/console'
import { installCode, releaseSettings } from '../core/constants'
import { isAnotherScreenOpening } from '../core/navigation'
import { type ChangeToken, changeTokens, handleTokenChange } from '../core/request/changeTokens'
import { placements } from '../core/request/screenContext'
import { persistent, session } from '../core/storage/stores'
import { type Decoded, optionalText } from '../core/wire/codec'
import { decrypt } from '../core/wire/envelope'
import { audiences, pushMessage, sessionStates } from '../core/wire/shell'
import { fetchAdvertisement } from './fetchAdvertisement'
import { fetchNotifications } from './fetchNotifications'
import { fetchUnlessPaused } from './retryPauses'
import { hasUndismissedAdvertisement } from './storedAdvertisement'

type Message = Decoded<typeof pushMessage>

// ---- Changed data ----

/** Ignores a missing stored token, because another browser window clears the stored tokens while it is signing in. */
const hasTokenChanged = ({ responseField, storageKey }: ChangeToken, message: Message) =>
  persistent[storageKey] !== '' && persistent[storageKey] !== message[responseField]

const findChangedToken = (message: Message) => {
  const { appWide, user, account, access } = changeTokens
  // Begin with the changes that affect the user least. After a change of `access` or `account`, they only have to enter the
  // account again. After a change of `appWide`, the installation is repeated.
  return [access, account, user, appWide].find(token => hasTokenChanged(token, message))
}

/**
 * Tells the user what has changed, for example the account, and then opens the screen where they continue, such as the list of
 * accounts. This code runs in the shell's header, which has no room for the message, so the screen below displays it.
 */
const announceChange = (token: ChangeToken) => handleTokenChange(token, placements.header)

// ---- News ----

/** Fetches one kind of news at a time. The next message reports the others again. */
const fetchNews = ({ notification, everybody, city }: Message) => {
  if (notification !== persistent.notificationKey) {
    // If the user has turned notifications off, also don't fetch an advertisement instead. The platform requires this.
    if (persistent.notifications === 'on') void fetchUnlessPaused(notification, fetchNotifications)
  } else if (everybody !== session.generalAdvertisementKey) {
    void fetchUnlessPaused(everybody, () => fetchAdvertisement(audiences.everybody))
  } else if (city !== session.cityAdvertisementKey) {
    void fetchUnlessPaused(city, () => fetchAdvertisement(audiences.city))
  }
}

// ---- Messages ----

/** Handles only the most urgent part of a message, because the next message repeats what wasn't handled. */
const handleDecryptedMessage = (message: Message) => {
  // Sign the user out. They see the same message as after a change of their data.
  if (message.state === sessionStates.ended) return announceChange(changeTokens.user)
  if (message.state !== sessionStates.valid) return
  // The servers replace a token when its data has changed, for example the data of the account.
  const changedToken = findChangedToken(message)
  if (changedToken) return announceChange(changedToken)
  // Guests get no news, and other users get none while an advertisement with a countdown is open.
  if (!hasUndismissedAdvertisement() && !isGuest()) fetchNews(message)
}

/** What the server sends: an encrypted message, or an encrypted error. */
export interface EncryptedMessage {
  ajx?: string
  ajxER?: string
}

export const handleMessage = ({ ajx: encryptedMessage = '', ajxER: encryptedError = '' }: EncryptedMessage): void => {
  // Without an error, the field is missing, empty or "vide". `read` then returns ''.
  const hasError = optionalText.read(encryptedError) !== ''
  if (hasError) {
    writeLog(logSection.general, `ajxER : ${decrypt(releaseSettings.passphrases.error, encryptedError)}`)
    return
  }
  const message = pushMessage.read(decrypt(installCode, encryptedMessage))
  writeLog(logSection.general, `dataa : ${message.state}`)
  // While another screen is opening, ignore the message. The stored values that it is compared with may already be deleted.
  if (!isAnotherScreenOpening()) handleDecryptedMessage(message)
}
