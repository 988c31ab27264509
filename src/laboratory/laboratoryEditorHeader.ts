// The tabs of the screens on which a laboratory edits its gallery and its working hours. The catalogue has buttons for
// the same screens.
import { hasAnyRight } from '../core/account/rights'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen } from '../core/navigation'
import { tabBar } from '../core/ui'
import { laboratoryRights } from '../core/wire/rights'
import { parcelBoxNavBar } from './parcelBoxNavBar'

const tabs = {
  gallery: {
    id: 'idgoto_gallery',
    icon: 'images',
    label: () => Lang_txt[txt.gallery],
    right: laboratoryRights.editGallery,
    screen: 'HomeAplication_laboratoire_dentaire_p1-GalleryEdit',
  },
  workingHours: {
    id: 'idgoto_worktime',
    icon: 'clock',
    label: () => Lang_txt[txt.workingHours],
    right: laboratoryRights.editWorkingHours,
    screen: 'HomeAplication_laboratoire_dentaire_p1-WorktimeEdit',
  },
} as const
type EditorTab = keyof typeof tabs

export const editorTabs = Object.keys(tabs) as EditorTab[]

export const canEditTab = (tab: EditorTab): boolean => hasAnyRight(tabs[tab].right)

export const editorTabButton = (tab: EditorTab) => {
  const { icon, label, screen } = tabs[tab]
  return {
    icon,
    label: label(),
    hidden: !canEditTab(tab),
    onTap: () => openScreen(screen, { target: 'content' }),
  }
}

export const laboratoryEditorHeader = (activeTab: EditorTab): unknown[] => [
  parcelBoxNavBar(),
  tabBar(
    editorTabs.map(tab => ({
      ...editorTabButton(tab),
      id: tabs[tab].id,
      active: tab === activeTab,
    })),
    { id: 'page_info', label: Lang_txt[txt.laboratories], hidden: !editorTabs.some(canEditTab) },
  ),
]
