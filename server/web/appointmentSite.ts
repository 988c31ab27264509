// The web site of the appointment service: the public page of each practice, and the login with a QR code.
import type { IncomingMessage, ServerResponse } from 'node:http'
import { encodeQR } from 'qr'
import type { OpeningHours } from '../../src/core/wire/practiceProfile'
import type { AppointmentAccount } from '../answers/appointmentAccounts'
import { createBrowserLoginCode } from '../answers/appointments'
import type { Platform } from '../platform'
import type { Language } from '../translations'
import { escapeHtml, htmlPage, preferredLanguage } from './pages'

const siteTexts = {
  fr: {
    colon: '\u00a0:',
    comma: ', ',
    hidden: 'Cette page n’est pas publiée.',
    closed: 'Fermé',
    hours: 'Horaires',
    care: 'Soins',
    comments: 'Avis des patients',
    scan: 'Scannez ce code avec l’application MirVale\u00a0: «\u00a0Rendez-vous\u00a0», puis «\u00a0Connexion par QR\u00a0».',
    login: 'Connexion',
    loggedIn: 'Ce navigateur est connecté.',
  },
  ar: {
    colon: ':',
    comma: '، ',
    hidden: 'هذه الصفحة غير منشورة.',
    closed: 'مغلق',
    hours: 'أوقات العمل',
    care: 'العلاجات',
    comments: 'آراء المرضى',
    scan: 'امسح هذا الرمز بتطبيق MirVale: «المواعيد» ثم «الدخول عبر QR».',
    login: 'تسجيل الدخول',
    loggedIn: 'هذا المتصفح متصل.',
  },
  en: {
    colon: ':',
    comma: ', ',
    hidden: 'This page isn’t published.',
    closed: 'Closed',
    hours: 'Opening hours',
    care: 'Care',
    comments: 'What patients say',
    scan: 'Scan this code with the MirVale app: “Customer Appointments”, then “Qr Login”.',
    login: 'Log in',
    loggedIn: 'This browser is logged in.',
  },
}

const section = (title: string, content: string) => (content ? `<section><h2>${title}</h2>${content}</section>` : '')
const paragraphs = (texts: string[]) => texts.map(text => `<p dir="auto">${escapeHtml(text)}</p>`).join('')

/** Weekday 0 is Sunday. The date in the code, 2 August 2026, is a Sunday, too. */
const weekdayName = (weekday: number, language: Language) =>
  new Date(2026, 7, 2 + weekday).toLocaleDateString(language, { weekday: 'long' })

const openingHours = (week: OpeningHours, language: Language) => {
  const { closed, colon, comma } = siteTexts[language]
  const sundayToSaturday = week.map(({ morning, afternoon }, weekday) => {
    const periods = [morning, afternoon].flatMap(hours => (hours ? [`${hours.from} – ${hours.to}`] : []))
    return `${weekdayName(weekday, language)}${colon} ${periods.join(comma) || closed}`
  })
  // The page begins the week on Monday.
  return [...sundayToSaturday.slice(1), ...sundayToSaturday.slice(0, 1)]
}

/** All texts that users have entered are escaped: the name here, and the others in `paragraphs`. */
const publicPage = ({ world }: Platform, account: AppointmentAccount, language: Language) => {
  const texts = siteTexts[language]
  const { presentation, address, phone, care, hours } = account.information
  const name = escapeHtml(account.name)
  const approvedComments = world.appointments.comments
    .filter(comment => comment.account === account.id && comment.approved)
    .map(({ author, words }) => `${author}${texts.colon} ${words}`)
  return htmlPage(
    language,
    name,
    `<main><h1>${name}</h1>
      <section>${paragraphs([presentation, address, phone].filter(Boolean))}</section>
      ${section(texts.care, paragraphs(care))}
      ${section(texts.hours, paragraphs(openingHours(hours, language)))}
      ${section(texts.comments, paragraphs(approvedComments))}
    </main>`,
  )
}

const unpublishedPage = (language: Language) =>
  htmlPage(language, 'MirVale', `<main><h1>${siteTexts[language].hidden}</h1></main>`)

const loginPage = ({ world }: Platform, code: string, language: Language) => {
  const { login, scan, loggedIn } = siteTexts[language]
  // Scanning the QR code with the app deletes it from `codes`.
  const isWaiting = Object.hasOwn(world.appointments.codes, code)
  // The page reloads every three seconds until the code has been scanned.
  const body = isWaiting
    ? `<meta http-equiv="refresh" content="3"><p>${scan}</p><section style="background: #fff">${encodeQR(code, 'svg')}</section>`
    : `<p>${loggedIn}</p>`
  return htmlPage(language, login, `<main><h1>${login}</h1>${body}</main>`)
}

const sendPage = (response: ServerResponse, page: string) => {
  response.setHeader('Content-Type', 'text/html')
  response.end(page)
}

/**
 * Serves the page on which a browser logs in with a code. Browsers without a code are redirected to an address with a new one,
 * so that the code stays the same when the page reloads.
 */
const serveLoginPage = (
  platform: Platform,
  request: IncomingMessage,
  response: ServerResponse,
  code: string | null,
) => {
  if (code) return sendPage(response, loginPage(platform, code, preferredLanguage(request)))
  const newCode = createBrowserLoginCode(platform.world, request.socket.remoteAddress ?? '')
  response.writeHead(302, { Location: `/rendezvous/login?code=${newCode}` }).end()
}

/** Serves the login page at `/rendezvous/login`, and each practice's public page at `/rendezvous/<account id>`. */
export const serveAppointmentSite =
  (platform: Platform) => (request: IncomingMessage, response: ServerResponse, next: () => void) => {
    const { pathname, searchParams } = new URL(request.url ?? '/', 'http://platform')
    const [, folder, pageName = ''] = pathname.split('/')
    if (folder !== 'rendezvous') return next()
    if (pageName === 'login') return serveLoginPage(platform, request, response, searchParams.get('code'))

    const account = platform.world.appointments.accounts.find(({ id }) => id === pageName)
    if (!account) return next()
    const language = preferredLanguage(request)
    if (!account.isProfilePublished) return sendPage(response, unpublishedPage(language))
    account.profileVisits++
    sendPage(response, publicPage(platform, account, language))
  }
