// The help pages in the settings: the guide with its questions, MirVale's pages on social networks, and the privacy policy.
import { isPractice } from '../../src/core/wire/professions'
import {
  fetchGuideRequest,
  fetchPrivacyPolicyRequest,
  type GuideSectionName,
  guideSectionNames,
  listSocialMediaPagesRequest,
} from '../../src/core/wire/settings'
import { publicAccess, registerHandler } from '../handlers'
import { guide, professionals, type ReaderGroup } from '../samples/guideTexts'
import { pickTranslation } from '../translations'
import { sitePageUrl, siteText } from '../web/pages'

const readerGroups = new Map<string, ReaderGroup>([
  ['laboratoire_dentaire', 'laboratory'],
  ['fournisseur', 'supplier'],
  ['patientdentiste', 'patient'],
])

const readerGroupOf = (accountKind: string) =>
  isPractice(accountKind) ? 'practice' : (readerGroups.get(accountKind) ?? 'other')

registerHandler(fetchGuideRequest, publicAccess, ({ kind, language, ...isRequested }) => {
  const readerGroup = readerGroupOf(kind)
  const entriesOf = (section: GuideSectionName) => {
    if (!isRequested[section]) return []
    return guide[section].flatMap(({ video, readers = professionals, ...texts }, index) => {
      if (!readers.includes(readerGroup)) return []
      const [question, answer] = pickTranslation(texts, language)
      const content = video ? sitePageUrl(video) : answer
      return [{ id: `${section}${index}`, kind: video ? 'vido' : 'text', title: question, content }]
    })
  }
  return Object.fromEntries(guideSectionNames.map(section => [section, entriesOf(section)]))
})

const socialPages: [network: string, title: string, followers: string][] = [
  ['facebook', 'MirVale Maroc', '12 480'],
  ['instagram', 'MirVale Dental', '8 915'],
  ['youtube', 'MirVale TV', '3 260'],
  ['linkedin', 'MirVale', '1 742'],
  ['whatsapp', 'MirVale Info', '640'],
]

registerHandler(listSocialMediaPagesRequest, publicAccess, () => ({
  pages: socialPages.map(([network, title, followers]) => ({
    network,
    picture: '',
    title,
    link: sitePageUrl('Follow.html'),
    users: followers,
  })),
}))

registerHandler(fetchPrivacyPolicyRequest, publicAccess, ({ language }) => {
  // The first paragraph is the title.
  const [, ...paragraphs] = siteText('Privacy-Policy.html', language)
  return { id: '1', content: paragraphs.join('\n\n') }
})
