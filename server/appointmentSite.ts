// The appointment service's web site: a practice's public page, and the code by which a browser is let in.
import type { IncomingMessage, ServerResponse } from 'node:http'
import { encodeQR } from 'qr'
import type { Half } from '../src/core/wire/appointments'
import type { AppointmentAccount } from './appointmentSamples'
import { newLoginCode } from './appointments'
import { escapeHtml, htmlPage, type Language, preferredLanguage } from './pages'
import type { Platform } from './platform'

const words = {
  fr: {
    colon: '\u00a0:',
    comma: ', ',
    hidden: 'Cette page n’est pas publiée.',
    closed: 'Fermé',
    hours: 'Horaires',
    care: 'Soins',
    say: 'Avis des patients',
    scan: 'Scannez ce code avec l’application MirVale\u00a0: «\u00a0Rendez-vous\u00a0», puis «\u00a0Connexion par QR\u00a0».',
    login: 'Connexion',
    entered: 'Ce navigateur est connecté.',
  },
  ar: {
    colon: ':',
    comma: '، ',
    hidden: 'هذه الصفحة غير منشورة.',
    closed: 'مغلق',
    hours: 'أوقات العمل',
    care: 'العلاجات',
    say: 'آراء المرضى',
    scan: 'امسح هذا الرمز بتطبيق MirVale: «المواعيد» ثم «الدخول عبر QR».',
    login: 'تسجيل الدخول',
    entered: 'هذا المتصفح متصل.',
  },
  en: {
    colon: ':',
    comma: ', ',
    hidden: 'This page isn’t published.',
    closed: 'Closed',
    hours: 'Opening hours',
    care: 'Care',
    say: 'What patients say',
    scan: 'Scan this code with the MirVale app: “Customer Appointments”, then “Qr Login”.',
    login: 'Log in',
    entered: 'This browser is logged in.',
  },
}

const section = (title: string, content: string) => (content ? `<section><h2>${title}</h2>${content}</section>` : '')
const paragraphs = (texts: string[]) => texts.map(text => `<p dir="auto">${escapeHtml(text)}</p>`).join('')

const publicPage = ({ world }: Platform, of: AppointmentAccount, language: Language) => {
  const { hidden, closed, hours, care, say, colon, comma } = words[language]
  if (!of.profile) return htmlPage(language, 'MirVale', `<main><h1>${hidden}</h1></main>`)
  of.profileVisits++
  const { information } = of
  const half = (of: Half) => of && `${of.from} – ${of.to}`
  // The second of August 2026 is a Sunday.
  const dayName = (at: number) => new Date(2026, 7, 2 + at).toLocaleDateString(language, { weekday: 'long' })
  const week = information.hours.map(
    ({ morning, afternoon }, at) =>
      `${dayName(at)}${colon} ${[half(morning), half(afternoon)].filter(Boolean).join(comma) || closed}`,
  )
  const approved = world.appointments.comments.filter(({ account, approved }) => account === of.id && approved)
  return htmlPage(
    language,
    escapeHtml(of.name),
    `<main><h1>${escapeHtml(of.name)}</h1>
      <section>${paragraphs([information.presentation, information.address, information.phone].filter(Boolean))}</section>
      ${section(care, paragraphs(information.care))}
      ${section(hours, paragraphs([...week.slice(1), ...week.slice(0, 1)]))}
      ${section(say, paragraphs(approved.map(({ author, words }) => `${author}${colon} ${words}`)))}
    </main>`,
  )
}

/** It asks again until somebody has scanned its code. */
const loginPage = ({ world }: Platform, code: string, language: Language) => {
  const { login, scan, entered } = words[language]
  const waits = Object.hasOwn(world.appointments.codes, code)
  const body = waits
    ? `<meta http-equiv="refresh" content="3"><p>${scan}</p><section style="background: #fff">${encodeQR(code, 'svg')}</section>`
    : `<p>${entered}</p>`
  return htmlPage(language, login, `<main><h1>${login}</h1>${body}</main>`)
}

export const serveAppointmentSite =
  (platform: Platform) => (request: IncomingMessage, response: ServerResponse, next: () => void) => {
    const { pathname, searchParams } = new URL(request.url ?? '/', 'http://platform')
    const [, place, name = ''] = pathname.split('/')
    if (place !== 'rendezvous') return next()
    const language = preferredLanguage(request)
    const send = (page: string) => {
      response.setHeader('Content-Type', 'text/html')
      response.end(page)
    }
    if (name === 'login') {
      const code = searchParams.get('code')
      if (code) return send(loginPage(platform, code, language))
      const newCode = newLoginCode(platform.world, request.socket.remoteAddress ?? '')
      response.writeHead(302, { Location: `/rendezvous/login?code=${newCode}` }).end()
      return
    }
    const of = platform.world.appointments.accounts.find(({ id }) => id === name)
    return of ? send(publicPage(platform, of, language)) : next()
  }
