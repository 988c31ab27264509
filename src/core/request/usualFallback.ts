// By default, the app tests the connection after all attempts to send a request have failed.
import { reloadWithBackoff } from '../navigation'
import type { Verb } from '../wire/verb'
import type { Fallback } from './attemptResult'
import { screenContext } from './screenContext'

// Both load the tests on demand, because they are seldom needed.
export const testCountryServer = () =>
  import('./connectivity').then(tests => tests.testCountryServer(screenContext.placement), reloadWithBackoff)
const testInstallServer = () => import('./connectivity').then(tests => tests.testInstallServer(), reloadWithBackoff)

/** During an installation or update, the app may not know the servers of the user's country yet. */
export const isInstallRequest = ({ transport }: Verb): boolean => {
  // Requests for help also use the install servers, but are only sent after the installation.
  const isForHelp = transport.tokens === 'help'
  return transport.servers === 'install' && !isForHelp
}

export const usualFallback = (verb: Verb): Fallback => {
  if (verb.failsSilently) return () => {}
  return isInstallRequest(verb) ? testInstallServer : testCountryServer
}
