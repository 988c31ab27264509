// The pages that the app opens outside itself: the product's web site, and the map of an account's place.
import type { IncomingMessage, ServerResponse } from 'node:http'
import { encodeQR } from 'qr'
import { b64_replace_decrypted } from '../src/core/wire/envelope'
import type { ReleaseSettings } from '../src/core/wire/releaseSettings'
import { mapQueryCodec } from '../src/core/wire/settings'

export type Language = 'fr' | 'ar' | 'en'
type Text = Record<Language, [title: string, ...paragraphs: string[]]>

const site: Record<string, Text> = {
  'Privacy-Policy.html': {
    fr: [
      'Politique de confidentialité',
      'MirVale garde ce que vous écrivez dans l’application\u00a0: votre nom, votre numéro de téléphone, votre adresse e-mail et les informations de votre compte professionnel.',
      'Votre position n’est lue que lorsque vous appuyez sur un bouton qui la demande, pour montrer votre compte à vos clients.',
      'Ces données servent à faire fonctionner l’application. Vous pouvez les modifier ou demander leur suppression à tout moment.',
    ],
    ar: [
      'سياسة الخصوصية',
      'يحتفظ MirVale بما تكتبه في التطبيق: اسمك ورقم هاتفك وبريدك الإلكتروني ومعلومات حسابك المهني.',
      'لا يُقرأ موقعك الجغرافي إلا عندما تضغط على زر يطلبه، لإظهار حسابك لزبائنك.',
      'تُستعمل هذه البيانات لتشغيل التطبيق، ويمكنك تعديلها أو طلب حذفها في أي وقت.',
    ],
    en: [
      'Privacy policy',
      'MirVale keeps what you write in the app: your name, phone number, e-mail address and the details of your professional account.',
      'Your position is read only when you tap a button that asks for it, to show your account to your customers.',
      'This data makes the app work. You can change it, or ask for its deletion, at any time.',
    ],
  },
  'pp-en/Terms-Service.html': {
    fr: [
      'Charte générale d’utilisation',
      'Vous êtes responsable de ce que vous publiez et des échanges avec vos clients et vos fournisseurs.',
      'Les annonces trompeuses ou sans rapport avec la profession dentaire sont retirées.',
    ],
    ar: [
      'الشروط والأحكام العامة',
      'أنت مسؤول عما تنشره وعن تعاملاتك مع زبائنك ومورّديك.',
      'تُحذف الإعلانات المضللة أو التي لا علاقة لها بمهنة طب الأسنان.',
    ],
    en: [
      'General Terms and Conditions',
      'You are responsible for what you publish and for your dealings with customers and suppliers.',
      'Advertisements that mislead, or have nothing to do with dentistry, are taken down.',
    ],
  },
  'Account-deletion.html': {
    fr: [
      'Suppression du compte',
      'Écrivez au service client depuis l’adresse e-mail ou le numéro de votre compte.',
      'Le compte, ses annonces et ses photos sont effacés sous 30 jours.',
    ],
    ar: [
      'حذف الحساب',
      'اكتب إلى خدمة الزبائن من البريد الإلكتروني أو الرقم المسجل في حسابك.',
      'يُحذف الحساب وإعلاناته وصوره خلال 30 يوما.',
    ],
    en: [
      'Account deletion',
      'Write to customer service from the e-mail address or the phone number of your account.',
      'The account, its advertisements and its photos are deleted within 30 days.',
    ],
  },
  'Follow.html': {
    fr: ['MirVale sur les réseaux', 'Ici s’ouvrirait la page de MirVale sur ce réseau.'],
    ar: ['MirVale على الشبكات', 'هنا تُفتح صفحة MirVale على هذه الشبكة.'],
    en: ['MirVale elsewhere', 'This is where MirVale’s page on that network would open.'],
  },
  'Film-staff.html': {
    fr: [
      'Inviter un collègue',
      '1. Dans les paramètres, ouvrez «\u00a0Superviseurs\u00a0» et montrez le code QR.',
      '2. Sur l’autre téléphone, votre collègue appuie sur «\u00a0Invitation par QR\u00a0» et scanne ce code.',
      '3. Il apparaît dans la liste\u00a0: cochez ce qu’il peut faire.',
    ],
    ar: [
      'دعوة مشرف',
      '1. في الإعدادات، افتح «المشرفون» واعرض رمز QR.',
      '2. على الهاتف الآخر، يضغط المشرف على «دعوة عبر QR» ويمسح الرمز.',
      '3. يظهر في القائمة: فعّل ما يُسمح له به.',
    ],
    en: [
      'Invite a colleague',
      '1. In the settings, open “Supervisors” and show the QR code.',
      '2. On the other phone, your colleague taps “QR INVITE” and scans that code.',
      '3. They appear in the list: tick what they may do.',
    ],
  },
  'play_store_download.html': {
    fr: ['Télécharger MirVale', 'Le réseau professionnel de la dentisterie, sur votre téléphone.'],
    ar: ['تنزيل MirVale', 'الشبكة المهنية لطب الأسنان، على هاتفك.'],
    en: ['Download MirVale', 'The professional network of dentistry, on your phone.'],
  },
}

const style = `
  :root { color-scheme: light dark; --ground: #f4f8f8; --card: #fff; --ink: #17302f; --line: #dcf1f1; --main: #0f7a7e }
  @media (prefers-color-scheme: dark) {
    :root { --ground: #0d1517; --card: #172224; --ink: #e9f2f1; --line: #173c3e; --main: #6fd6d3 }
  }
  body { margin: 0; background: var(--ground); color: var(--ink); font: 16px/1.6 'Readex Pro', system-ui, sans-serif }
  main { max-width: 560px; margin: 0 auto; padding: 32px 16px }
  h1 { font-size: 26px; line-height: 1.35; margin: 16px 0 }
  section { padding: 8px 20px; border-radius: 18px; background: var(--card); box-shadow: 0 4px 16px rgb(20 60 60 / 6%) }
  .film { display: grid; align-items: center; min-height: 240px; font-size: 20px; font-weight: 600 }
  .film p { grid-area: 1 / 1; opacity: 0; animation: scene 15s infinite }
  .film p:nth-child(2) { animation-delay: 5s }
  .film p:nth-child(3) { animation-delay: 10s }
  @keyframes scene { 3%, 31% { opacity: 1 } 34%, 100% { opacity: 0 } }
  section + section { margin-top: 12px }
  .map { display: grid; place-content: center; justify-items: center; height: 100vh;
    background: repeating-linear-gradient(28deg, var(--line) 0 6px, transparent 6px 74px),
      repeating-linear-gradient(118deg, var(--line) 0 6px, transparent 6px 96px), var(--ground) }
  .map b { padding: 4px 12px; border-radius: 12px; background: var(--card) }`

export const escaped = (text: string) => text.replace(/[&<>"']/g, sign => `&#${sign.charCodeAt(0)};`)

/** A page of ours. Whatever somebody typed has to be `escaped` before it goes in. */
export const htmlPage = (language: string, title: string, body: string) => `<!doctype html>
<html lang="${language}" dir="${language === 'ar' ? 'rtl' : 'ltr'}">
<meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1">
<title>${title}</title><link rel="icon" href="/img/icon.svg"><style>${style}</style>
${body}`

export const languageOf = (request: IncomingMessage) =>
  (['ar', 'en'] as const).find(language => request.headers['accept-language']?.startsWith(language)) ?? 'fr'

/** Where a page of the site stands. */
export const sitePageUrl = (name: string) => `/site/${name}`

/** Its title, and what it says. */
export const siteText = (name: string, language: Language) => (site[name] as Text)[language]

const draw = (name: string, language: Language) => {
  const [title, ...paragraphs] = siteText(name, language)
  const text = paragraphs.map(paragraph => `<p>${paragraph}</p>`).join('')
  const attribute = name.startsWith('Film') ? 'class="film"' : ''
  const body = `<main><img src="/img/icon.svg" alt="MirVale" width="56"><h1>${title}</h1><section ${attribute}>${text}</section></main>`
  return htmlPage(language, title, body)
}

const pin = `<svg width="56" viewBox="0 0 24 24" fill="var(--main)" aria-hidden="true">
  <path d="M12 2a8 8 0 0 0-8 8c0 5.500 8 12 8 12s8-6.500 8-12a8 8 0 0 0-8-8Zm0 11a3 3 0 1 1 0-6 3 3 0 0 1 0 6Z"/></svg>`

const map = (query: string, { passphrases }: ReleaseSettings) => {
  const asked = mapQueryCodec.read(b64_replace_decrypted(passphrases.envelope, query))
  const { language } = asked
  const [latitude, longitude] = [asked.latitude, asked.longitude].map(Number.parseFloat)
  const known = Number.isFinite(latitude) && Number.isFinite(longitude)
  const where = known ? `${pin}<b dir="ltr">${latitude}, ${longitude}</b>` : ''
  return htmlPage(language === 'ar' ? 'ar' : 'fr', 'MirVale', `<body class="map">${where}`)
}

/** What a courier shows at the door: the number of the order, as a code. */
const courier = (order: string) => {
  const code = `<div style="background:#fff;padding:24px">${encodeQR(order, 'svg')}</div>`
  return htmlPage('fr', `N° ${order}`, `<main><h1>N° ${order}</h1><section>${code}</section></main>`)
}

export const serveSitePages =
  (release: ReleaseSettings) => (request: IncomingMessage, response: ServerResponse, next: () => void) => {
    const { pathname, search } = new URL(request.url ?? '/', 'http://platform')
    const name = pathname.replace(/^\/site\//, '')
    const page = () => {
      if (pathname === '/MAPS.php') return map(search.slice(1), release)
      if (name === pathname) return undefined
      if (name === 'courier.html' && /^\?\d+$/.test(search)) return courier(search.slice(1))
      // Nobody looks at it: it only counts who uses the app.
      if (name === 'statistics.html') return htmlPage('fr', 'MirVale', '')
      return Object.hasOwn(site, name) ? draw(name, languageOf(request)) : undefined
    }
    const found = page()
    if (found === undefined) return next()
    response.setHeader('Content-Type', 'text/html')
    response.end(found)
  }
