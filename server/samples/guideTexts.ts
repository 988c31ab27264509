// The questions and answers of the guide, by section.
import type { GuideSectionName } from '../../src/core/wire/settings'
import type { Translations } from '../translations'

interface GuideQuestion extends Translations<[question: string, answer: string]> {
  /** The file name of the page with the video that answers the question. Questions with a video have no written answer. */
  video?: string
}

export const guide: Record<GuideSectionName, GuideQuestion[]> = {
  laboratories: [
    {
      fr: [
        'Comment trouver un laboratoire\u00a0?',
        'Ouvrez «\u00a0Laboratoires\u00a0»\u00a0: ceux de votre ville s’affichent. Choisissez-en un pour voir son catalogue, sa galerie et ses horaires.',
      ],
      ar: [
        'كيف أجد مختبرا؟',
        'افتح «المختبرات»: تظهر لك مختبرات مدينتك. اختر أحدها لترى قائمة منتجاته ومعرض صوره وأوقات عمله.',
      ],
      en: [
        'How do I find a laboratory?',
        'Open “Laboratories”: those of your city are listed. Choose one to see its catalogue, its gallery and its working hours.',
      ],
    },
  ],
  store: [
    {
      fr: [
        'Comment commander dans la boutique\u00a0?',
        'Choisissez un produit, sa quantité et le mode de paiement. Vous suivez la commande sous «\u00a0Commandes envoyées\u00a0».',
      ],
      ar: ['كيف أطلب من المتجر؟', 'اختر المنتج وكميته وطريقة الدفع، ثم تابع الطلب في «الطلبات المرسلة».'],
      en: [
        'How do I order from the store?',
        'Choose a product, its quantity and how you pay. You follow the order under “List of requests sent”.',
      ],
    },
    {
      fr: [
        'Comment confirmer une livraison\u00a0?',
        'Sous «\u00a0Commandes envoyées\u00a0», appuyez sur «\u00a0Confirmer la livraison\u00a0» dans la commande et scannez le code QR du livreur.',
      ],
      ar: [
        'كيف أؤكد استلام طلب؟',
        'في «الطلبات المرسلة»، اضغط على «تأكيد الاستلام» أسفل الطلب وامسح رمز QR الذي يحمله الموزع.',
      ],
      en: [
        'How do I confirm a delivery?',
        'Under “List of requests sent”, tap “Confirm the delivery” below the order and scan the courier’s QR code.',
      ],
    },
  ],
  suppliers: [
    {
      fr: [
        'Comment contacter un fournisseur\u00a0?',
        'Ouvrez sa boutique\u00a0: vous pouvez l’appeler ou lui écrire sur WhatsApp.',
      ],
      ar: ['كيف أتواصل مع مورّد؟', 'افتح متجره: يمكنك الاتصال به أو مراسلته عبر واتساب.'],
      en: ['How do I reach a supplier?', 'Open their shop: you can call them or write to them on WhatsApp.'],
    },
  ],
  trades: [
    {
      fr: [
        'Mon fauteuil est en panne. Qui appeler\u00a0?',
        'Ouvrez «\u00a0Métiers d’aide\u00a0» et choisissez un métier\u00a0: les artisans de votre ville s’affichent, avec leur numéro.',
      ],
      ar: ['تعطل كرسي العيادة. بمن أتصل؟', 'افتح «المهن المساعدة» واختر مهنة: يظهر لك حرفيو مدينتك مع أرقام هواتفهم.'],
      en: [
        'My chair broke down. Whom do I call?',
        'Open “Helping Professions” and choose a trade: the tradespeople of your city are listed with their numbers.',
      ],
    },
  ],
  secondHand: [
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
  jobs: [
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
  unions: [
    {
      fr: [
        'Comment adhérer à un syndicat\u00a0?',
        'Ouvrez «\u00a0Syndicats\u00a0», choisissez le vôtre et envoyez votre demande. Vous voyez les actualités de tous les syndicats de votre profession, même sans adhérer.',
      ],
      ar: [
        'كيف أنخرط في نقابة؟',
        'افتح «النقابات» واختر نقابتك وأرسل طلبك. تظهر لك أخبار كل نقابات مهنتك حتى دون انخراط.',
      ],
      en: [
        'How do I join a union?',
        'Open “Unions”, choose yours and send your request. You see the news of all unions of your profession, member or not.',
      ],
    },
  ],
  appointments: [
    {
      fr: [
        'Où sont les demandes de mes patients\u00a0?',
        'Ouvrez «\u00a0Rendez-vous\u00a0»\u00a0: les demandes attendent votre accord, et l’agenda du jour montre celles que vous avez acceptées.',
      ],
      ar: ['أين أجد طلبات مرضاي؟', 'افتح «المواعيد»: تنتظر الطلبات موافقتك، وتظهر المواعيد المقبولة في برنامج اليوم.'],
      en: [
        'Where are my patients’ requests?',
        'Open “Customer Appointments”: requests wait for your approval, and the day’s schedule shows those that you accepted.',
      ],
    },
    {
      fr: [
        'Comment inviter un patient\u00a0?',
        'Ouvrez «\u00a0Dossiers patients\u00a0» et ajoutez son numéro avec un code de votre choix. Le patient saisit ce code sous «\u00a0Espace patient\u00a0», au choix du compte.',
      ],
      ar: [
        'كيف أدعو مريضا؟',
        'افتح «ملفات المرضى» وأضف رقمه مع رمز تختاره. يدخل المريض هذا الرمز في «بوابة المرضى» عند اختيار الحساب.',
      ],
      en: [
        'How do I invite a patient?',
        'Open “Patient files” and add their number with a code of your choice. The patient enters it under “Patients Area”, where accounts are chosen.',
      ],
    },
  ],
  settings: [
    {
      video: 'Film-staff.html',
      fr: ['Inviter un collègue, en vidéo', ''],
      ar: ['دعوة مشرف، بالفيديو', ''],
      en: ['Invite a colleague: the video', ''],
    },
    {
      fr: [
        'Comment changer de langue\u00a0?',
        'Dans les paramètres, ouvrez «\u00a0Paramètres généraux\u00a0» et choisissez le français, l’arabe ou l’anglais.',
      ],
      ar: ['كيف أغير اللغة؟', 'في الإعدادات، افتح «الإعدادات العامة» واختر العربية أو الفرنسية أو الإنجليزية.'],
      en: [
        'How do I change the language?',
        'In the settings, open “General settings” and choose French, Arabic or English.',
      ],
    },
  ],
}
