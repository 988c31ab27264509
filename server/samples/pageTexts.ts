// The texts of the product's web site, by the name of the page.
import type { Translations } from '../translations'

export const sitePages: Record<string, Translations<[title: string, ...paragraphs: string[]]>> = {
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
