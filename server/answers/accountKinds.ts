// The kinds of accounts that users can create, and the rest of the configuration that the app receives when they sign in.
import { accountClassListCodec, accountFormConfigCodec, newAccountConfigCodec } from '../../src/core/wire/accounts'
import { accountKindListCodec } from '../../src/core/wire/enteredAccount'
import { translateAccountKind } from '../../src/core/wire/kindWords'
import { pickTranslation, type Translations } from '../translations'
import type { World } from '../world'

const accountClasses: Record<string, Translations> = {
  care: { fr: 'Soins', ar: 'العلاج', en: 'Care' },
  trade: { fr: 'Laboratoires et commerce', ar: 'المختبرات والتجارة', en: 'Laboratories and trade' },
  unions: { fr: 'Syndicats', ar: 'النقابات', en: 'Unions' },
}

/** The class in which the app lists each kind of account. Users can't select kinds without a class. */
const classOfKind: Record<string, string> = {
  dentiste: 'care',
  chirurgien_dentiste: 'care',
  orthodontiste: 'care',
  laboratoire_dentaire: 'trade',
  fournisseur: 'trade',
  bonne_occasion: 'trade',
  syndicatsL: 'unions',
  syndicatsD: 'unions',
  directeur_general: '',
  patientdentiste: '',
}

export const isSelectableKind = (kind: string) => Object.hasOwn(classOfKind, kind) && classOfKind[kind] !== ''

/** Encodes groups of settings that are all switched on. For example, the group sizes 2 and 1 give "y,y<_>y". */
const allSwitchedOn = (...groupSizes: number[]) => groupSizes.map(size => Array(size).fill('y').join()).join('<_>')

export const signInConfiguration = ({ signIn }: World, language: string) => ({
  accountFormConfig: accountFormConfigCodec.write({
    state: signIn.form ? 'y' : 'n',
    icon: '1',
    logo: '1',
    // "2" adds an optional field to the form, and "1" leaves it out.
    phone: '2',
    whatsapp: '1',
    paypal: '1',
    visa: '1',
    bank: '1',
    legalForm: '1',
    companyRegister: '1',
    taxId: '1',
  }),
  // The phone checks for notifications and other changes every five seconds.
  realTimeSettings: 'y<_>5',
  // The settings menu shows all its rows.
  menuSwitches: allSwitchedOn(6, 5, 1, 1, 1, 6),
  accountKinds: accountKindListCodec.write(
    Object.entries(classOfKind).map(([kind, accountClass]) => ({
      kind,
      label: translateAccountKind(kind, language) ?? kind,
      shown: accountClass ? 'y' : 'n',
      class: accountClass,
    })),
  ),
  accountClasses: accountClassListCodec.write(
    Object.entries(accountClasses).map(([id, labels]) => ({
      id,
      label: pickTranslation(labels, language),
      shown: 'y',
    })),
  ),
  newAccountConfig: newAccountConfigCodec.write({
    groupedByClass: 'y',
    defaultKind: signIn.firstKind,
    maxAccounts: String(signIn.mostAccounts),
  }),
})
