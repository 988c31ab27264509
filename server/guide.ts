// What the install servers tell everybody: questions and answers, the platform's pages elsewhere, and how it keeps data.
import { follow, Guide, type GuideSection, guideSections, privacy } from '../src/core/wire/settings'
import { type Language, sitePage, siteText } from './pages'
import { answer, anybody } from './platform'

type Words = Record<Language, [question: string, reply: string]>

interface Entry extends Words {
  /** Only laboratories see it, or only those who send them work. */
  for?: 'laboratory' | 'practice'
  /** The page that plays the film. The reply is what it would say. */
  film?: string
}

const guide: Record<GuideSection, Entry[]> = {
  labo: [
    {
      for: 'practice',
      fr: [
        'Comment trouver un laboratoire\u00a0?',
        'Ouvrez «\u00a0Laboratoires\u00a0»\u00a0: ceux de votre ville s’affichent. Touchez-en un pour voir son catalogue, sa galerie et ses horaires.',
      ],
      ar: [
        'كيف أجد مختبرا؟',
        'افتح «المختبرات»: تظهر لك مختبرات مدينتك. اضغط على أحدها لترى قائمة منتجاته ومعرض صوره وأوقات عمله.',
      ],
      en: [
        'How do I find a laboratory?',
        'Open “Laboratories”: those of your city are listed. Tap one to see its catalogue, its gallery and its work times.',
      ],
    },
    {
      for: 'laboratory',
      fr: [
        'Comment publier mes prix\u00a0?',
        'Ouvrez «\u00a0Laboratoires\u00a0», choisissez le type de client, ajoutez une classe, puis ses produits avec leur prix. Un interrupteur montre ou cache chaque produit.',
      ],
      ar: [
        'كيف أنشر أسعاري؟',
        'افتح «المختبرات» واختر نوع الزبون، ثم أضف فئة ومنتجاتها مع أسعارها. لكل منتج زر يعرضه أو يخفيه.',
      ],
      en: [
        'How do I publish my prices?',
        'Open “Laboratories”, choose the kind of client, add a class, then its products with their prices. A switch shows or hides each product.',
      ],
    },
    {
      for: 'laboratory',
      fr: [
        'Puis-je faire un prix à un seul dentiste\u00a0?',
        'Oui. Sous le catalogue, «\u00a0Offres spéciales\u00a0» accorde une remise à un dentiste, et «\u00a0Privilèges\u00a0» règle ce qu’il voit de vos prix.',
      ],
      ar: [
        'هل يمكنني منح سعر خاص لطبيب واحد؟',
        'نعم. تمنح «العروض الخاصة» تخفيضا لطبيب تختاره، وتحدد «الامتيازات» ما يراه من أسعارك.',
      ],
      en: [
        'Can I give one dentist a price of their own?',
        'Yes. “Special offers” grants a dentist a discount, and “Privileges” sets what they see of your prices.',
      ],
    },
  ],
  stors: [
    {
      fr: [
        'Comment commander dans la boutique\u00a0?',
        'Choisissez un produit, sa quantité et le mode de paiement. Vous suivez la commande dans l’historique.',
      ],
      ar: ['كيف أطلب من المتجر؟', 'اختر المنتج وكميته وطريقة الدفع، ثم تابع الطلب في سجل الطلبات.'],
      en: [
        'How do I order from the store?',
        'Choose a product, its quantity and how you pay. You follow the order in the history.',
      ],
    },
    {
      fr: [
        'Comment confirmer une livraison\u00a0?',
        'Dans l’historique, touchez la commande en cours de livraison et scannez le code QR du livreur.',
      ],
      ar: ['كيف أؤكد استلام طلب؟', 'في سجل الطلبات، اضغط على الطلب الجاري توصيله وامسح رمز QR الذي يحمله الموزع.'],
      en: [
        'How do I confirm a delivery?',
        'In the history, tap the order that is being delivered and scan the courier’s QR code.',
      ],
    },
  ],
  vendeur: [
    {
      fr: [
        'Comment contacter un fournisseur\u00a0?',
        'Ouvrez sa boutique\u00a0: vous pouvez l’appeler ou lui écrire sur WhatsApp.',
      ],
      ar: ['كيف أتواصل مع مورّد؟', 'افتح متجره: يمكنك الاتصال به أو مراسلته عبر واتساب.'],
      en: ['How do I reach a supplier?', 'Open their shop: you can call them or write to them on WhatsApp.'],
    },
  ],
  bricolage: [
    {
      fr: [
        'Mon fauteuil est en panne. Qui appeler\u00a0?',
        'Ouvrez «\u00a0Métiers d’aide\u00a0» et choisissez un métier\u00a0: les réparateurs de votre ville s’affichent, avec leur numéro.',
      ],
      ar: ['تعطل كرسي العيادة. بمن أتصل؟', 'افتح «المهن المساعدة» واختر مهنة: يظهر لك فنيو مدينتك مع أرقام هواتفهم.'],
      en: [
        'My chair broke down. Whom do I call?',
        'Open “Helping Professions” and choose a trade: the people of your city are listed with their numbers.',
      ],
    },
  ],
  deriririveriv: [
    {
      fr: [
        'Comment vendre du matériel d’occasion\u00a0?',
        'Décrivez-le, ajoutez jusqu’à dix photos et envoyez l’annonce. Elle paraît dès qu’elle a été vérifiée.',
      ],
      ar: ['كيف أبيع جهازا مستعملا؟', 'اكتب وصفه وأضف حتى عشر صور، ثم أرسل الإعلان. يُنشر بعد مراجعته.'],
      en: [
        'How do I sell used equipment?',
        'Describe it, add up to ten photos and send the ad. It appears as soon as it has been reviewed.',
      ],
    },
  ],
  jobestage: [
    {
      fr: [
        'Comment publier une offre d’emploi ou de stage\u00a0?',
        'Ouvrez «\u00a0Annonces d’emploi\u00a0» et ajoutez la vôtre, avec un texte ou des photos.',
      ],
      ar: ['كيف أنشر عرض عمل أو تدريب؟', 'افتح «إعلانات التوظيف» وأضف إعلانك، بنص أو بصور.'],
      en: [
        'How do I publish a job or an internship?',
        'Open “Job advertisements” and add your own, with a text or with photos.',
      ],
    },
  ],
  forum: [
    {
      fr: [
        'Comment adhérer à un syndicat\u00a0?',
        'Ouvrez «\u00a0Syndicats\u00a0», choisissez le vôtre et envoyez votre demande. Ses annonces s’affichent dès qu’il l’a acceptée.',
      ],
      ar: ['كيف أنضم إلى نقابة؟', 'افتح «النقابات» واختر نقابتك وأرسل طلبك. تظهر إعلاناتها بعد قبوله.'],
      en: [
        'How do I join a union?',
        'Open “Unions”, choose yours and send your request. You see its announcements once it has accepted you.',
      ],
    },
  ],
  rendezvous: [
    {
      fr: [
        'Où sont les demandes de mes patients\u00a0?',
        'Ouvrez «\u00a0Rendez-vous\u00a0»\u00a0: les demandes attendent votre accord, et l’agenda du jour montre celles que vous avez acceptées.',
      ],
      ar: ['أين أجد طلبات مرضاي؟', 'افتح «المواعيد»: تنتظر الطلبات موافقتك، وتظهر المواعيد المقبولة في برنامج اليوم.'],
      en: [
        'Where are my patients’ requests?',
        'Open “Customer Appointments”: requests wait for your approval, and the day’s agenda shows those that you accepted.',
      ],
    },
  ],
  gistion: [
    {
      film: 'Film-staff.html',
      fr: ['Inviter un collaborateur, en images', ''],
      ar: ['دعوة مساعد، بالصور', ''],
      en: ['Invite a colleague: the film', ''],
    },
    {
      fr: [
        'Comment limiter ce que mes collaborateurs peuvent faire\u00a0?',
        'Dans les réglages, ouvrez «\u00a0Superviseurs\u00a0», touchez une personne, puis «\u00a0Permissions\u00a0». Elle n’a que les droits que vous cochez, et ils changent aussitôt sur son téléphone.',
      ],
      ar: [
        'كيف أحدد ما يستطيع المساعدون فعله؟',
        'في الإعدادات، افتح «المشرفون» واضغط على شخص ثم على «الصلاحيات». لا يملك إلا ما تفعّله، وتتغير الصلاحيات فورا على هاتفه.',
      ],
      en: [
        'How do I limit what my staff may do?',
        'In the settings, open “Supervisors”, tap a person, then their permissions. They have only the rights that you tick, and these change at once on their phone.',
      ],
    },
    {
      fr: [
        'Comment changer de langue\u00a0?',
        'Dans les réglages, ouvrez «\u00a0Paramètres généraux\u00a0» et choisissez le français, l’arabe ou l’anglais.',
      ],
      ar: ['كيف أغير اللغة؟', 'في الإعدادات، افتح «الإعدادات العامة» واختر العربية أو الفرنسية أو الإنجليزية.'],
      en: [
        'How do I change the language?',
        'In the settings, open “General settings” and choose French, Arabic or English.',
      ],
    },
  ],
}

const languageOf = (language: string): Language => (language === 'ar' || language === 'en' ? language : 'fr')

answer(Guide, anybody, ({ kind, language, ...asked }) => {
  const reader = kind === 'laboratoire_dentaire' ? 'laboratory' : 'practice'
  const entriesOf = (section: GuideSection) =>
    guide[section].flatMap(({ film, ...entry }, at) => {
      if (!asked[section] || (entry.for && entry.for !== reader)) return []
      const [title, reply] = entry[languageOf(language)]
      const content = film ? sitePage(film) : reply
      return [{ id: `${section}${at}`, kind: film ? 'vido' : 'text', title, content }]
    })
  return Object.fromEntries(guideSections.map(section => [section, entriesOf(section)]))
})

const pages: [network: string, title: string, users: string][] = [
  ['facebook', 'MirVale Maroc', '12 480'],
  ['instagram', 'MirVale Dental', '8 915'],
  ['youtube', 'MirVale TV', '3 260'],
  ['linkedin', 'MirVale', '1 742'],
  ['whatsapp', 'MirVale Info', '640'],
]

answer(follow, anybody, () => ({
  pages: pages.map(([network, title, users]) => ({
    network,
    picture: '',
    title,
    link: sitePage('Follow.html'),
    users,
  })),
}))

answer(privacy, anybody, ({ language }) => ({
  id: '1',
  infodata: encodeURIComponent(siteText('Privacy-Policy.html', languageOf(language)).slice(1).join('\n\n')),
}))
