import { open, signIn } from '../app'
import { inShell, type Visit, type Visits } from './visit'

const practice = { kind: 'dentiste' }

const atTheDoor: Visit = async (page, platform, screen, appearance) => {
  await signIn(page, platform, { ...practice, ...appearance })
  await page.evaluate(() => sessionStorage.setItem('PAGE_TempValue', 'VENTACHATLIVRAISON<@@>808'))
  await open(page, screen)
  return [page.mainFrame()]
}

export default {
  HomeAplication_p2: inShell(practice),
  HomeAplication_p2_class: inShell({ ...practice, session: { STORS_info_classproduit: 'Hygiène et protection<@>1' } }),
  HomeAplication_p2_produit: inShell({ ...practice, session: { PAGE_TempValue: 'NOTIFICATION<@@>101' } }),
  HomeAplication_p2_Favorite: inShell(practice),
  HomeAplication_p2_Panier: inShell({
    ...practice,
    more: { STORS_Panier: '101,2,1012<@@>111,1,vide<@@>168,1,vide', STORS_PanierNBR: '3' },
  }),
  HomeAplication_p2_HistoryListCommand: inShell(practice),
  HomeAplication_p2_HistoryListCommand_QR: atTheDoor,
} satisfies Visits
