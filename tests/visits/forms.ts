// The screens on which people write. Some forms open by a tap, or only for some people.
import type { Frame, Locator } from '@playwright/test'
import type { World } from '../../server/world'
import type { ScreenName } from '../../src/core/wire/screenNames'

/** Where people write what is saved: no codes, no searches. */
export const textFieldSelector =
  '#AllPage :is(input, textarea):not([type=radio], [type=checkbox], [type=hidden], [type=search], [readonly], [autocomplete=one-time-code])'

/** Another for each field: none may show what belongs to its neighbour. A discount is below its price. */
const exampleFor = (kinds: string[], at: number) => {
  const known: Record<string, string> = {
    tel: `06123456${10 + at}`,
    email: `nouveau${at}@exemple.com`,
    numeric: `${90 - at}`,
    decimal: `${90 - at}`,
    time: `08:${10 + at}`,
  }
  return kinds.map(kind => known[kind]).find(Boolean) ?? `Nouveau ${String.fromCharCode(97 + at)}`
}

/** Writes into each field that a person sees, and gives those. */
export const fillIn = async (app: Frame) => {
  const filled: Locator[] = []
  for (const field of await app.locator(textFieldSelector).all()) {
    if (!(await field.isVisible()) || !(await field.isEnabled())) continue
    const kinds = await field.evaluate(one => [(one as HTMLInputElement).type, (one as HTMLInputElement).inputMode])
    await field.fill(exampleFor(kinds, filled.length))
    filled.push(field)
  }
  return filled
}

interface Form {
  before?: (world: World) => void
  open?: (app: Frame) => Promise<unknown>
}

const tap =
  (...buttons: string[]) =>
  async (app: Frame) => {
    for (const button of buttons) await app.locator(button).first().click()
  }

const laboratory = 'HomeAplication_laboratoire_dentaire_p1'
const products = 'HomeAplication_fournisseur_p1-'
const sale = 'HomeAplication_Anonnce_bonne_occasion_p1-'
const jobs = 'HomeAplication_p7-JobeStageArticle_'

/** tests/typed.spec.ts writes on each, and tests/access.spec.ts tells when one is missing. */
export const forms: Partial<Record<ScreenName, Form>> = {
  Install__ApiInfoBaze: {
    open: async app => {
      await app.locator('#divafiche__slect_compte button').click()
      await app.locator('#idselectpays').selectOption({ index: 1 })
    },
  },
  Install_Telephonne: {},
  Install_Mail: {},
  Compte_User: { open: tap('#idgoto_p2') },
  Compte_UserLogin: {
    before: world => {
      world.links = world.links.filter(({ user }) => user !== '1')
    },
    open: tap('#id_BtnCriationCOPMTEGENERAL_afichhe button', '#icon_idselectcomptegeneralcat button'),
  },
  Gistion_page_G1_PersonalInfo: {},
  Gistion_page_G2_Info: {},
  Gistion_page_G2_Relocate: {},
  [`${laboratory}_Menu-EditProduit`]: {},
  [`${laboratory}_Menu-SpecialOffers-List`]: {},
  [`${laboratory}-WorktimeEdit`]: {},
  'HomeAplication_p5-information': { open: tap('#btn_Contactinformation') },
  'HomeAplication_p11-fichepatient_plus': {},
  [`${products}add`]: {},
  [`${products}myarticle_EditTxt`]: {},
  [`${products}myarticle_yne`]: { open: tap('#idclick_addCLASS') },
  [`${sale}add`]: {},
  [`${sale}myarticle_EditTxt`]: {},
  [`${jobs}add`]: {},
  [`${jobs}myarticle_EditTxt`]: {},
}

/** Where things are switched on and off: tests/taps.spec.ts does so, and tests/access.spec.ts tells when one is missing. */
export const screensWithSwitches: Partial<Record<ScreenName, Form & { name?: string }>> = {
  [laboratory]: {},
  [`${laboratory}_Menu-EditProduit`]: {},
  'HomeAplication_p5-settings': {},
  Gistion_page_G1_HideAccount: {
    before: ({ users }) => {
      users[0]!.pin = '123456'
    },
  },
  Gistion_page_G2_Supervisors: { open: tap('#AficheID_301 .row_tap', '#AficheID_302 .row_tap') },
  // The other one begins the app anew.
  Gistion_page_G3: { name: 'notifications' },
  'HomeAplication_laboratoire_dentaire_p-Supervisors': {},
  'HomeAplication_p-Supervisors': {},
  [`${sale}add`]: {},
  [`${sale}myarticle_EditTxt`]: {},
  [`${jobs}add`]: {},
  [`${jobs}myarticle_EditTxt`]: {},
}
