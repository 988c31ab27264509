// Limits how many wrong PINs and other codes can be entered, so that nobody can find a code by guessing.
import { hourMs } from './dates'
import type { World } from './world'

/**
 * The wrong codes of each counter. The name of a counter is a user's id for the user's PIN, or a description such as "patients’
 * codes" for other codes.
 */
export type WrongCodes = Record<string, { at: number; code: string }[]>

const maxWrongCodesPerUser = 5
/**
 * The limit for all users together. A limit for each user isn't enough, because anybody could avoid it by registering again.
 */
const maxWrongCodesOfAllUsers = 20
/**
 * Once all users together have reached their limit, each wrong code locks everybody out for this time. The lock is short,
 * because it also affects users who know their code.
 */
const lockMs = 60_000

const wrongCodesOfLastHour = ({ wrongCodes }: World, counterName: string) =>
  (wrongCodes[counterName] ?? []).filter(({ at }) => at > Date.now() - hourMs)

/** If this is true, even the right code is refused. */
export const hasTooManyWrongCodes = (world: World, counterName: string): boolean =>
  wrongCodesOfLastHour(world, counterName).length >= maxWrongCodesPerUser

export const mustWaitAfterWrongCodes = (world: World, sharedCounterName: string): boolean => {
  const wrongCodes = wrongCodesOfLastHour(world, sharedCounterName)
  if (wrongCodes.length < maxWrongCodesOfAllUsers) return false
  return wrongCodes.at(-1)!.at > Date.now() - lockMs
}

/** The same code only counts once, because the app may repeat the request. */
export const recordWrongCode = (world: World, code: string, ...counterNames: string[]): void => {
  for (const counterName of counterNames) {
    const wrongCodes = wrongCodesOfLastHour(world, counterName)
    if (wrongCodes.some(wrongCode => wrongCode.code === code)) continue
    world.wrongCodes[counterName] = [...wrongCodes, { at: Date.now(), code }]
  }
}
