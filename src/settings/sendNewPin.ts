// Sends a new PIN. If the response to an earlier request was lost, the servers may already have the new PIN, and reject the old
// one. But they let the new one be replaced with itself:
//
//   The request               The response
//   changes 1111 to 2222      is lost
//   changes 1111 to 2222      rejects 1111
//   changes 2222 to 2222      confirms 2222
import { persistent } from '../core/storage/stores'
import { changePinRequest, wrongCurrentPinCode } from '../core/wire/settings'
import { sendSettingsChange } from './settingsRequests'

/** Returns the servers' response code: `changedCode` or `wrongCurrentPinCode`. */
export const sendNewPin = async (currentPin: string, newPin: string): Promise<string> => {
  let mayBeChangedAlready = false
  const send = (current: string) => {
    // Called before each attempt.
    const getValues = (mayBeSaved: boolean) => {
      // `pinChangeUser` stays stored until there is a response, even if the user leaves the screen. If the phone's storage is
      // full, only `mayBeSaved` tells of an earlier attempt.
      mayBeChangedAlready = mayBeSaved || persistent.pinChangeUser === persistent.userId
      persistent.pinChangeUser = persistent.userId
      return { pins: { current, next: newPin } }
    }
    return sendSettingsChange(changePinRequest, getValues, { otherCodes: [wrongCurrentPinCode] })
  }
  let response = await send(currentPin)
  if (response.code === wrongCurrentPinCode && mayBeChangedAlready) response = await send(newPin)
  persistent.pinChangeUser = ''
  return response.code
}
