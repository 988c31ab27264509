// The texts and attachments of the sample announcements of unions.
import { type ItemState, itemState } from '../../src/core/wire/items'
import type { UnionKind } from '../../src/core/wire/unions'
import type { GoodsImage } from '../web/goods'

export interface AnnouncementSample {
  title: string
  /** The style of the card: "1" to "7". */
  style: string
  text: string
  photos?: GoodsImage[]
  /** The titles of the attached documents. */
  documents?: string[]
  hasFilm?: true
  /** By default, announcements are published. */
  state?: ItemState
}

const announcement = (
  style: string,
  title: string,
  text: string,
  more: Partial<AnnouncementSample> = {},
): AnnouncementSample => ({ style, title, text, ...more })

/**
 * The announcements of dentists' unions (`syndicatsD`) and laboratories' unions (`syndicatsL`). `own` is for the first sample
 * user's union, and `others` is for all other unions of this kind.
 */
export const announcementSamples: Record<UnionKind, { own: AnnouncementSample[]; others: AnnouncementSample[] }> = {
  syndicatsD: {
    own: [
      announcement(
        '5',
        'Assemblée générale',
        'Elle se tient le samedi 16 janvier à 15 h à la Maison de la santé. À l’ordre du jour : le bilan de l’année, la cotisation et l’élection du bureau.',
        { documents: ['Ordre du jour', 'Bilan 2026'], state: itemState.inReview },
      ),
      announcement(
        '4',
        'Garde des fêtes',
        'Le planning des gardes du 24 décembre au 2 janvier est prêt. Vérifiez vos dates et prévenez-nous d’un empêchement avant mardi.',
        { documents: ['Planning des gardes'] },
      ),
      announcement(
        '6',
        'Dépistage dans les écoles',
        'Nous cherchons vingt confrères pour une matinée dans les écoles du quartier. Le matériel est fourni.',
        { photos: ['mirror-pink', 'gloves-pink'], state: itemState.draft },
      ),
      announcement(
        '3',
        'Formation : stérilisation',
        'Une demi-journée pratique pour vous et vos assistantes : emballage, charge, contrôle et traçabilité.',
        { photos: ['autoclave-olive', 'pouch-olive'], hasFilm: true },
      ),
      announcement(
        '1',
        'Nouvelle convention',
        'Les tarifs de la convention changent au 1er février. Le tableau complet est joint.',
        { documents: ['Tarifs de la convention'] },
      ),
      announcement(
        '2',
        'Commande groupée de gants',
        'Inscrivez votre quantité avant vendredi. À partir de 200 boîtes, la remise est de 18 %.',
        { photos: ['gloves-orange'] },
      ),
      announcement(
        '4',
        'الجمع العام السنوي',
        'ندعو جميع المنخرطين إلى حضور الجمع العام يوم السبت على الساعة الثالثة بعد الزوال.',
        { documents: ['Convocation'] },
      ),
      announcement(
        '7',
        'Rappel de lot',
        'Un lot d’anesthésique est rappelé par son fabricant. Comparez les numéros de vos cartouches avec la liste jointe et mettez-les de côté.',
        { photos: ['cartridges-pink'], documents: ['Liste des lots'] },
      ),
      announcement(
        '5',
        'Journée de l’implantologie',
        'Trois cas commentés en direct, puis vos questions. L’entrée est libre pour les membres.',
        { hasFilm: true },
      ),
      announcement(
        '3',
        'Déchets de soins',
        'La collecte passe désormais le jeudi matin. Fermez les boîtes avant 8 h.',
        { photos: ['box-olive'] },
      ),
      announcement(
        '6',
        'Bienvenue aux jeunes confrères',
        'Douze dentistes se sont installés cet automne. Rencontrons-les mardi soir autour d’un thé.',
      ),
      announcement(
        '1',
        'Assurance professionnelle',
        'Le contrat de groupe est renouvelé aux mêmes conditions. Les attestations sont envoyées par e-mail.',
      ),
    ],
    others: [
      announcement(
        '4',
        'Réseau d’urgences du Nord',
        'Un numéro unique oriente les patients vers le cabinet de garde, de 20 h à 8 h.',
      ),
      announcement(
        '2',
        'Congrès de Tanger',
        'Les inscriptions au tarif réduit ferment dimanche. Le programme est joint.',
        { documents: ['Programme du congrès'], photos: ['teeth-orange'] },
      ),
      announcement('3', 'حملة الكشف المبكر', 'نبحث عن متطوعين للمشاركة في حملة الكشف عن تسوس الأسنان لدى الأطفال.', {
        photos: ['mirror-olive'],
      }),
      announcement(
        '5',
        'Atelier : photographie dentaire',
        'Apportez votre appareil. Nous réglons ensemble la lumière et la couleur.',
        { photos: ['camera-violet'], hasFilm: true },
      ),
    ],
  },
  syndicatsL: {
    own: [
      announcement(
        '4',
        'Salon des prothésistes',
        'Trente exposants et six ateliers pendant deux jours. Les membres entrent sans payer.',
        { photos: ['mill-blue', 'printer-blue'], documents: ['Plan du salon'], state: itemState.inReview },
      ),
      announcement(
        '3',
        'Prix de la zircone',
        'Nous avons négocié un tarif de groupe avec deux fournisseurs. Comparez avant de commander.',
        { photos: ['discs-olive'], documents: ['Tarifs de groupe'] },
      ),
      announcement(
        '7',
        'Retards de paiement',
        'Un modèle de lettre de relance est à votre disposition. Notre conseiller vous répond le mercredi.',
        { documents: ['Lettre de relance'], state: itemState.draft },
      ),
      announcement(
        '5',
        'Formation : conception numérique',
        'Deux soirées pour passer de l’empreinte au fichier d’usinage, avec vos propres cas.',
        { photos: ['scanner-violet'], hasFilm: true },
      ),
      announcement(
        '2',
        'Apprentis',
        'Huit élèves cherchent un laboratoire pour six mois à partir de février. Dites-nous si vous pouvez en accueillir un.',
      ),
      announcement(
        '6',
        'دورة تكوينية في السيراميك',
        'تبدأ الدورة يوم الاثنين المقبل. عدد المقاعد محدود، والتسجيل عبر الهاتف.',
        { photos: ['furnace-pink'] },
      ),
      announcement(
        '1',
        'Étiquetage des prothèses',
        'La fiche de traçabilité devient obligatoire en mars. Voici le modèle que nous proposons.',
        { documents: ['Fiche de traçabilité'] },
      ),
      announcement('4', 'Ramassage commun', 'Un coursier pour dix laboratoires : la tournée du Maârif commence lundi.'),
      announcement(
        '3',
        'Sécurité au poste de travail',
        'Aspiration, lunettes et masque : un film de quatre minutes à montrer à l’équipe.',
        { photos: ['glasses-olive', 'mask-olive'], hasFilm: true },
      ),
      announcement('5', 'Réunion du bureau', 'Le compte rendu de décembre est joint.', { documents: ['Compte rendu'] }),
    ],
    others: [
      announcement(
        '2',
        'Bourse aux outils',
        'Apportez ce qui ne sert plus : articulateurs, micromoteurs, fours. Samedi matin à Agadir.',
        { photos: ['articulator-orange', 'micromotor-orange'] },
      ),
      announcement(
        '4',
        'Laboratoires du Sud',
        'Notre annuaire compte désormais quarante laboratoires. Vérifiez votre fiche.',
        { documents: ['Annuaire'] },
      ),
      announcement(
        '6',
        'Concours de morphologie',
        'Sculptez une molaire en une heure. Les trois meilleurs gagnent un coffret d’instruments.',
        { photos: ['wax-pink'] },
      ),
      announcement('1', 'Horaires de fin d’année', 'Le secrétariat est fermé du 28 décembre au 2 janvier.'),
    ],
  },
}
