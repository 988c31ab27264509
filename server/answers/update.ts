// Announces the next release.
import { fetchNewestReleaseRequest } from '../../src/core/wire/update'
import { publicAccess, registerHandler } from '../handlers'
import { pickTranslation, type Translations } from '../translations'

const releaseNotes: Translations<[note: string, text: string]> = {
  fr: ['Quelques minutes suffisent.', 'Cette version rend l’application plus rapide et plus sûre.'],
  ar: ['لن يستغرق ذلك سوى دقائق.', 'هذا الإصدار يجعل التطبيق أسرع وأكثر أمانا.'],
  en: ['It only takes a few minutes.', 'This version makes the app faster and safer.'],
}

registerHandler(fetchNewestReleaseRequest, publicAccess, ({ language }, { world }) => {
  const [note, text] = pickTranslation(releaseNotes, language)
  return {
    // The install code of the next release. It differs from the code of the running app, so the app offers an update.
    installCode: 'next',
    version: '2.0',
    mustRepeatInstallation: world.wipeOnUpdate,
    link: '/site/play_store_download.html',
    note,
    text,
  }
})
