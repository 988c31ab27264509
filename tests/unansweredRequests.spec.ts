// Additions such as a new ad aren't sent again without a response, and the next screen says once that they may not have gone
// through.
import { content, expect, expectScreen, open, test } from './app'
import { countRequests, failRequests } from './servers'
import { visit } from './visits'

test('creates an ad only once if the response is lost, and says once that it may not exist', async ({
  page,
  platform,
}) => {
  const form = 'HomeAplication_Anonnce_bonne_occasion_p1-add'
  const notice = content(page).getByText('may not have gone through')
  const title = content(page).getByLabel('title')
  await visit(page, platform, form, { language: 'en' })
  await title.fill('Chair and lamp')
  const received = failRequests(platform, '_Article_add', 'lost')
  await content(page).getByRole('button', { name: 'Next' }).click()
  await received
  // The connection works, so the user returns to the form.
  await expectScreen(page, form)
  await expect(notice).toBeVisible()
  await expect(title).toHaveValue('Chair and lamp')
  expect(countRequests(platform, '_Article_add')).toBe(1)
  await open(page, 'Gistion_page_Guide')
  await expectScreen(page, 'Gistion_page_Guide')
  await expect(notice).toHaveCount(0)
})
