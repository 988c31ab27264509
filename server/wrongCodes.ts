// Limits how many wrong PINs and other codes can be entered, so that nobody can find a code by guessing.
import { hourMs } from './dates'
import type { World } from './world'

/** The keys are users' ids for their PINs, and descriptions such as "patient’s code by 1" for other codes. */
export type WrongCodes = Record<string, { at: number; code: string }[]>

const wrongCodesOfLastHour = ({ wrongCodes }: World, key: string) =>
  (wrongCodes[key] ?? []).filter(({ at }) => at > Date.now() - hourMs)

/** If this is true, even the right code is refused. */
export const hasTooManyWrongCodes = (world: World, key: string): boolean => wrongCodesOfLastHour(world, key).length >= 5

/** The same code only counts once, because the app may repeat the request. */
export const recordWrongCode = (world: World, key: string, code: string): void => {
  const wrongCodes = wrongCodesOfLastHour(world, key)
  if (wrongCodes.some(wrongCode => wrongCode.code === code)) return
  world.wrongCodes[key] = [...wrongCodes, { at: Date.now(), code }]
}
