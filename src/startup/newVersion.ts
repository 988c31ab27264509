// The phone may have brought a new version of the app by itself, which can't always use what the one before has kept. The
// servers know, and its first start asks them, before anybody works.
import { version } from '../../package.json'
import { currentCountry } from '../core/account'
import { Divor_CodInstallID, releaseSettings } from '../core/constants'
import { send, serversForInstall } from '../core/request/servers'
import { persistent, session } from '../core/storage/stores'
import { decryptResponse } from '../core/wire/envelope'
import { successState } from '../core/wire/responseCodes'
import { screenOf } from '../core/wire/screenOf'
import { MiseAjour } from '../core/wire/update'
import { passphraseOf, readResponse, requestText, writeValues } from '../core/wire/verb'

export const updateRequestValues = () => ({ country: currentCountry().country, language: persistent.language })

/** The servers want this very version: nobody has to update. It begins anew when it can't use what an older one kept. */
export const endUpdate = (wipe: boolean) => {
  if (wipe && persistent.checkedVersionId !== Divor_CodInstallID) persistent.installState = ''
  persistent.installScreen = ''
  persistent.latestVersionId = Divor_CodInstallID
  persistent.checkedVersionId = Divor_CodInstallID
}

/** One short try: a phone without a network isn't held up. */
const newestVersion = async () => {
  const text = requestText(MiseAjour.family, MiseAjour.name, writeValues(MiseAjour, updateRequestValues()))
  const reply = (await send(serversForInstall(), text, { idleTimeout: 10_000 })) ?? {}
  const payload = await decryptResponse(passphraseOf(MiseAjour, releaseSettings), reply.ajx ?? '')
  const fields = payload.split('<@>')
  return fields[0] === successState ? readResponse(MiseAjour, fields, reply) : undefined
}

const mayBeUpdated = () =>
  persistent.latestVersionId !== Divor_CodInstallID || screenOf(persistent.installScreen) === 'PageEvents_MiseAjour'

/** Takes the installation away when this version can't use it. */
export const settleNewVersion = async () => {
  // The settings show it. After an update, what the servers told at the installation is an older one's.
  if (persistent.versionNumber) persistent.versionNumber = version
  if (persistent.checkedVersionId === Divor_CodInstallID || session.isInstallationChecked) return
  if (persistent.installState && mayBeUpdated()) {
    const newest = await newestVersion().catch(() => undefined)
    // The next start asks again.
    if (!newest) return
    if (newest.installId === Divor_CodInstallID) endUpdate(newest.wipe)
  }
  persistent.checkedVersionId = Divor_CodInstallID
}
