import { MiseAjour } from '../src/core/wire/update'
import { answer } from './platform'

const words: Record<string, [note: string, text: string]> = {
  fr: ['Quelques minutes suffisent.', 'Cette version rend l’application plus rapide et plus sûre.'],
  ar: ['لن يستغرق ذلك سوى دقائق.', 'هذا الإصدار يجعل التطبيق أسرع وأكثر أمانًا.'],
  en: ['It only takes a few minutes.', 'This version makes the app faster and safer.'],
}

answer(MiseAjour, ({ language }, { world }) => {
  const [note = '', text = ''] = words[language] ?? words.fr ?? []
  return {
    installId: 'next',
    version: '2.0',
    wipe: world.wipeOnUpdate,
    link: '/site/play_store_download.html',
    note,
    text,
  }
})
