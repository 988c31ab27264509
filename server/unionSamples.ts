// The sample announcements and members of unions.
import { fillSlots, type ItemState, itemState } from '../src/core/wire/items'
import { maxAttachments, tradeUnionKindForAccount, type UnionKind } from '../src/core/wire/unions'
import { hourMs } from './dates'
import { documentUrl } from './documents'
import { type GoodsImage, goodsImageUrl } from './goods'
import { addIds } from './ids'
import type { Item } from './items'
import { findAdmin, firstUserId, guestId } from './people'
import { samplePeople } from './peopleSamples'
import type { Membership, StoredAnnouncement } from './unions'

export const unionKinds = ['syndicatsD', 'syndicatsL'] as const

interface AnnouncementSample {
  title: string
  /** The style of the card: "1" to "7". */
  style: string
  text: string
  photos?: GoodsImage[]
  /** The titles of the attached documents. */
  documents?: string[]
  hasFilm?: true
}

const announcement = (
  style: string,
  title: string,
  text: string,
  attachments: Pick<AnnouncementSample, 'photos' | 'documents' | 'hasFilm'> = {},
): AnnouncementSample => ({ style, title, text, ...attachments })

/**
 * The announcements of dentists' unions (`syndicatsD`) and laboratories' unions (`syndicatsL`). `own` is for the first sample
 * user's union, and `others` is for all other unions of this kind.
 */
const newsSamples: Record<'syndicatsD' | 'syndicatsL', { own: AnnouncementSample[]; others: AnnouncementSample[] }> = {
  syndicatsD: {
    own: [
      announcement(
        '5',
        'Assemblée générale',
        'Elle se tient le samedi 16 janvier à 15 h à la Maison de la santé. À l’ordre du jour : le bilan de l’année, la cotisation et l’élection du bureau.',
        { documents: ['Ordre du jour', 'Bilan 2026'] },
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
        { photos: ['mirror-pink', 'gloves-pink'] },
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
        { photos: ['mill-blue', 'printer-blue'], documents: ['Plan du salon'] },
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
        { documents: ['Lettre de relance'] },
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

// The first ids of the sample data. Ads, products and announcements can't share ids, because the commands for reviewing them
// only take an id.
const firstAnnouncementId = 701
const firstMembershipId = 801

/** The states of the first user's unpublished announcements, by their index in the list. */
const ownStates: Record<number, ItemState> = { 0: itemState.inReview, 2: itemState.draft }

interface Publication extends Pick<Item, 'account' | 'user' | 'state'> {
  ageInHours: number
  views: number
}

export const createAnnouncement = (
  { title, text, style, photos = [], documents = [], hasFilm }: AnnouncementSample,
  { ageInHours, views, ...authorAndState }: Publication,
): Omit<StoredAnnouncement, 'id'> => ({
  title,
  text,
  style,
  ...authorAndState,
  photos: fillSlots(
    photos.map(name => goodsImageUrl(name)),
    maxAttachments,
  ),
  documents: documents.map(documentUrl),
  // The film doesn't exist. The address only makes the app show that the announcement has one.
  films: hasFilm ? [`/documents/${encodeURIComponent(title)}`] : [],
  at: Date.now() - ageInHours * hourMs,
  views,
})

type People = ReturnType<typeof samplePeople>

const findUnions = ({ accounts }: People, unionKind: UnionKind) => accounts.filter(({ kind }) => kind === unionKind)

/**
 * How the first sample user is related to the three unions of each kind. The relations differ, so that developers can see every
 * case: the user can still join the first union, is a member of the second, and waits for the third to accept the request.
 */
const firstUserRelations: ('waiting' | 'member' | undefined)[] = [undefined, 'member', 'waiting']

const inventRelation = (userId: string, accountIndex: number, unionIndex: number) => {
  if (userId === firstUserId) return firstUserRelations[unionIndex]
  // All other accounts have asked to join the first union. Two thirds have also asked to join the second or the third one.
  const additionalUnionIndex = accountIndex % 3
  const hasAskedToJoin = unionIndex === 0 || unionIndex === additionalUnionIndex
  if (!hasAskedToJoin) return undefined
  const isStillWaiting = accountIndex % 5 === 4
  return isStillWaiting ? 'waiting' : 'member'
}

const createMemberships = (people: People, unionKind: UnionKind) => {
  // Guests can't join any union.
  const candidates = people.accounts.filter(
    ({ id, kind }) => id !== guestId && tradeUnionKindForAccount(kind) === unionKind,
  )
  return findUnions(people, unionKind).flatMap((union, unionIndex) =>
    candidates.flatMap((account, index): Omit<Membership, 'id'>[] => {
      const user = findAdmin(people, account.id)!.id
      const relation = inventRelation(user, index, unionIndex)
      if (!relation) return []
      // The requests are spread over months.
      const at = Date.now() - (index * 91 + unionIndex * 7 + 3) * hourMs
      return [{ union: union.id, account: account.id, user, waits: relation === 'waiting', at }]
    }),
  )
}

const createAnnouncements = (people: People, unionKind: UnionKind) => {
  const { own, others } = newsSamples[unionKind]
  // The first union belongs to the first sample user. The others take turns publishing.
  const [firstUsersUnion, ...otherUnions] = findUnions(people, unionKind)
  const ownAnnouncements = own.map((sample, index) =>
    createAnnouncement(sample, {
      account: firstUsersUnion!.id,
      user: firstUserId,
      state: ownStates[index] ?? itemState.published,
      // The newest is five hours old. Each of the others is 53 hours older than the one before, so that the times of day
      // differ.
      ageInHours: 5 + index * 53,
      views: index * 17,
    }),
  )
  const otherAnnouncements = others.map((sample, index) => {
    const { id } = otherUnions[index % otherUnions.length]!
    // In the sample data, unions of other users have the same id as their administrator.
    const author = { account: id, user: id, state: itemState.published }
    // Some announcements of the first sample user's union appear between these.
    return createAnnouncement(sample, { ...author, ageInHours: 32 + index * 133, views: 9 + index * 42 })
  })
  return [...ownAnnouncements, ...otherAnnouncements]
}

export const sampleUnionNewsAndMembers = (): { news: StoredAnnouncement[]; members: Membership[] } => {
  const people = samplePeople()
  const news = unionKinds.flatMap(kind => createAnnouncements(people, kind))
  const members = unionKinds.flatMap(kind => createMemberships(people, kind))
  return { news: addIds(news, firstAnnouncementId), members: addIds(members, firstMembershipId) }
}
