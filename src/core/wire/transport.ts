// Where requests are sent, and how their responses are checked and decrypted.

/**
 * The first word of a request. `RD` is for requests without a session, such as signing in. `RD1` (shell and settings),
 * `RD2` (configuration of the account) and `RD3` (all other sections) are sent with the user's session. `RDcom` is for
 * the appointment service.
 */
export type Family = 'RD' | 'RD1' | 'RD2' | 'RD3' | 'RDcom'

export interface Transport {
  /**
   * The addresses of the install servers are built into the app. Those of the country's servers are stored during the
   * installation.
   */
  servers: 'install' | 'country'
  /** How the change tokens of the response are checked: see `checkAndStoreTokens`. */
  tokens:
    | 'none'
    | 'session'
    | 'help'
    | 'signIn'
    | 'firstSignIn'
    | 'installationStart'
    | 'installation'
    | 'afterInstallation'
  /** The passphrase that decrypts the response. */
  passphrase: 'installCode' | 'appointment' | 'update'
}

const sessionTransport: Transport = { servers: 'country', tokens: 'session', passphrase: 'installCode' }
export const defaultTransports: Record<Family, Transport> = {
  RD: { ...sessionTransport, tokens: 'signIn' },
  RD1: sessionTransport,
  RD2: sessionTransport,
  RD3: sessionTransport,
  RDcom: { ...sessionTransport, tokens: 'none', passphrase: 'appointment' },
}
