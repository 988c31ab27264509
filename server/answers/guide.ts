// The help pages in the settings: the guide with its questions, MirVale's pages on social networks, and the privacy policy.
import {
  fetchGuideRequest,
  fetchPrivacyPolicyRequest,
  type GuideSectionName,
  guideSectionNames,
  listSocialMediaPagesRequest,
} from '../../src/core/wire/settings'
import { publicAccess, registerHandler } from '../handlers'
import { guide } from '../samples/guideTexts'
import { pickTranslation } from '../translations'
import { sitePageUrl, siteText } from '../web/pages'

registerHandler(fetchGuideRequest, publicAccess, ({ language, ...isRequested }) => {
  const entriesOf = (section: GuideSectionName) => {
    if (!isRequested[section]) return []
    return guide[section].map(({ video, ...texts }, index) => {
      const [title, answer] = pickTranslation(texts, language)
      const id = `${section}${index}`
      return video
        ? { id, kind: 'vido', title, content: sitePageUrl(video) }
        : { id, kind: 'text', title, content: answer }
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
