// The screens with text fields or switches. Some of their forms open only after a tap, or need certain data.
import type { Frame, Locator } from '@playwright/test'
import type { World } from '../../server/world'
import type { ScreenName } from '../../src/core/wire/screenNames'

/** Selects the fields whose text is saved, so not those for codes and searches. */
export const textFieldSelector =
  '#AllPage :is(input, textarea):not([type=radio], [type=checkbox], [type=hidden], [type=search], [readonly], [autocomplete=one-time-code])'

/**
 * Returns a valid value for a field of one of these types. Each index has its own value, so that a test notices a value in
 * the wrong field. Numbers decrease, because a discount must be lower than the price above it.
 */
const exampleFor = (types: string[], index: number) => {
  const examples: Record<string, string> = {
    tel: `06123456${10 + index}`,
    email: `nouveau${index}@exemple.com`,
    numeric: `${90 - index}`,
    decimal: `${90 - index}`,
    time: `08:${10 + index}`,
  }
  return types.map(type => examples[type]).find(Boolean) ?? `Nouveau ${String.fromCharCode(97 + index)}`
}

/** Fills in all visible text fields, and returns them. */
export const fillIn = async (app: Frame) => {
  const filled: Locator[] = []
  for (const field of await app.locator(textFieldSelector).all()) {
    if (!(await field.isVisible()) || !(await field.isEnabled())) continue
    const types = await field.evaluate(input => {
      const { type, inputMode } = input as HTMLInputElement
      return [type, inputMode]
    })
    await field.fill(exampleFor(types, filled.length))
    filled.push(field)
  }
  return filled
}

interface Form {
  /** Changes the platform's data before the screen opens. */
  before?: (world: World) => void
  /** Opens the form on the screen. */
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

/** The screens with text fields, used by tests/unsavedInput.spec.ts. tests/accessibility.spec.ts fails if one is missing. */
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

/**
 * The screens with switches, used by tests/taps.spec.ts. tests/accessibility.spec.ts fails if one is missing. `name`
 * selects the switches to test.
 */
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
  // The other switch changes the theme, which restarts the app.
  Gistion_page_G3: { name: 'notifications' },
  'HomeAplication_laboratoire_dentaire_p-Supervisors': {},
  'HomeAplication_p-Supervisors': {},
  [`${sale}add`]: {},
  [`${sale}myarticle_EditTxt`]: {},
  [`${jobs}add`]: {},
  [`${jobs}myarticle_EditTxt`]: {},
}
