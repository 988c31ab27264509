// The way between a laboratory's own photos and its week.
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen } from '../core/navigation'
import { hasAnyRight, permissions } from '../core/rights'
import { tabBar } from '../core/ui'
import { laboratoryRights } from '../core/wire/rights'
import { parcelBoxNav } from './parcelBoxNav'

const tabs = {
  gallery: {
    icon: 'images',
    text: () => Lang_txt[txt.gallery],
    flag: laboratoryRights.editGallery,
    part: '-GalleryEdit',
  },
  worktime: {
    icon: 'clock',
    text: () => Lang_txt[txt.workingHours],
    flag: laboratoryRights.editWorkingHours,
    part: '-WorktimeEdit',
  },
} as const
export type LaboratoryTab = keyof typeof tabs

export const mayEdit = (section: LaboratoryTab) => hasAnyRight(permissions(), tabs[section].flag)

const sections = Object.keys(tabs) as LaboratoryTab[]

export const sectionHead = (active: LaboratoryTab) => [
  parcelBoxNav(),
  tabBar(
    sections.map(section => ({
      id: `idgoto_${section}`,
      icon: tabs[section].icon,
      label: tabs[section].text(),
      active: section === active,
      hidden: !mayEdit(section),
      onTap: () => openScreen(`HomeAplication_laboratoire_dentaire_p1${tabs[section].part}`, { target: 'content' }),
    })),
    { id: 'page_info', label: Lang_txt[txt.laboratories], hidden: !sections.some(mayEdit) },
  ),
]
