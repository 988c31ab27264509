// The web pages that the app opens, such as the product's web site and a map with the location of an account.
import type { IncomingMessage, ServerResponse } from 'node:http'
import { encodeQR } from 'qr'
import { safeDecodeUri } from '../../src/core/wire/codec'
import { decrypt } from '../../src/core/wire/envelope'
import type { ReleaseSettings } from '../../src/core/wire/releaseSettings'
import { mapQueryCodec } from '../../src/core/wire/settings'
import type { Platform } from '../platform'
import { sitePages } from '../samples/pageTexts'
import { type Language, pickTranslation } from '../translations'
import type { World } from '../world'

const style = `
  :root { color-scheme: light dark; --background: #f4f8f8; --card: #fff; --text: #17302f; --line: #dcf1f1; --accent: #0f7a7e }
  @media (prefers-color-scheme: dark) {
    :root { --background: #0d1517; --card: #172224; --text: #e9f2f1; --line: #173c3e; --accent: #6fd6d3 }
  }
  body { margin: 0; background: var(--background); color: var(--text); font: 16px/1.6 'Readex Pro', system-ui, sans-serif }
  main { max-width: 560px; margin: 0 auto; padding: 32px 16px }
  h1 { font-size: 26px; line-height: 1.35; margin: 16px 0 }
  section { padding: 8px 20px; border-radius: 18px; background: var(--card); box-shadow: 0 4px 16px rgb(20 60 60 / 6%) }
  section + section { margin-top: 12px }
  .map { display: grid; place-content: center; justify-items: center; height: 100vh;
    background: repeating-linear-gradient(28deg, var(--line) 0 6px, transparent 6px 74px),
      repeating-linear-gradient(118deg, var(--line) 0 6px, transparent 6px 96px), var(--background) }
  .map b { padding: 4px 12px; border-radius: 12px; background: var(--card) }`

const escapeHtml = (text: string): string => text.replace(/[&<>"']/g, character => `&#${character.charCodeAt(0)};`)

/** The title and the body are HTML, so texts that users have typed must go through `escapeHtml` first. */
const htmlPage = (language: string, title: string, body: string): string => `<!doctype html>
<html lang="${language}" dir="${language === 'ar' ? 'rtl' : 'ltr'}">
<meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1">
<title>${title}</title><link rel="icon" href="/img/icon.svg"><style>${style}</style>
${body}`

export const sitePageUrl = (name: string): string => `/site/${name}`

/** The address of a document that a union has attached to an announcement. The document only contains its title. */
export const documentUrl = (title: string): string => `/documents/${encodeURIComponent(title)}.pdf`

export const siteText = (name: string, language: string) => pickTranslation(sitePages[name]!, language)

const textPage = (language: Language, title: string, texts: string[]) => {
  const paragraphs = texts.map(text => `<p>${escapeHtml(text)}</p>`).join('')
  const body = `<main><img src="/img/icon.svg" alt="MirVale" width="56"><h1>${escapeHtml(title)}</h1><section>${paragraphs}</section></main>`
  return htmlPage(language, escapeHtml(title), body)
}

const mapPin = `<svg width="56" viewBox="0 0 24 24" fill="var(--accent)" aria-hidden="true">
  <path d="M12 2a8 8 0 0 0-8 8c0 5.500 8 12 8 12s8-6.500 8-12a8 8 0 0 0-8-8Zm0 11a3 3 0 1 1 0-6 3 3 0 0 1 0 6Z"/></svg>`

/** Without a valid location, the map is empty. */
const mapPage = (encryptedQuery: string, { passphrases }: ReleaseSettings) => {
  const query = mapQueryCodec.read(decrypt(passphrases.envelope, encryptedQuery))
  const [latitude, longitude] = [query.latitude, query.longitude].map(Number.parseFloat)
  const hasPosition = Number.isFinite(latitude) && Number.isFinite(longitude)
  const marker = hasPosition ? `${mapPin}<b dir="ltr">${latitude}, ${longitude}</b>` : ''
  return htmlPage(query.language === 'ar' ? 'ar' : 'fr', 'MirVale', `<body class="map">${marker}`)
}

/** A courier presents this QR code when delivering an order. The customer scans it to confirm the delivery. */
const courierPage = (orderId: string) => {
  const qrCode = `<div style="background:#fff;padding:24px">${encodeQR(orderId, 'svg')}</div>`
  return htmlPage('fr', `N° ${orderId}`, `<main><h1>N° ${orderId}</h1><section>${qrCode}</section></main>`)
}

const sitePage = (name: string, query: string, language: Language) => {
  // The query is the id of an order.
  if (name === 'courier.html' && /^\d+$/.test(query)) return courierPage(query)
  // The app loads this page in a hidden frame, only so that the web site can count its users.
  if (name === 'statistics.html') return htmlPage(language, 'MirVale', '')
  if (!Object.hasOwn(sitePages, name)) return undefined
  const [title = '', ...texts] = siteText(name, language)
  return textPage(language, title, texts)
}

/** The public page of a practice. On a real web site, it would show the practice's whole profile. */
const practicePage = ({ appointments }: World, accountId: string, language: Language) => {
  const account = appointments.accounts.find(({ id }) => id === accountId)
  if (!account?.isProfilePublished) return undefined
  account.profileVisits++
  return textPage(language, account.name, [account.information.presentation])
}

const findPage = ({ world, release }: Platform, { pathname, search }: URL, language: Language) => {
  const query = search.slice(1)
  const [, folder = '', name = ''] = safeDecodeUri(pathname).match(/^\/([^/]+)\/?(.*)/) ?? []
  if (folder === 'MAPS.php') return mapPage(query, release)
  if (folder === 'site') return sitePage(name, query, language)
  if (folder === 'documents') return textPage(language, name, [])
  return folder === 'rendezvous' ? practicePage(world, name, language) : undefined
}

export const serveSitePages =
  (platform: Platform) =>
  ({ url = '', headers }: IncomingMessage, response: ServerResponse, next: () => void) => {
    const language = (['ar', 'en'] as const).find(known => headers['accept-language']?.startsWith(known)) ?? 'fr'
    const page = findPage(platform, new URL(url, 'http://platform'), language)
    if (page === undefined) return next()
    response.setHeader('Content-Type', 'text/html')
    response.end(page)
  }
