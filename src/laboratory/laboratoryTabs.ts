// The tabs with which a laboratory opens its gallery and its working hours. Its catalogue has them, too.
import type { TemplateResult } from 'lit-html'
import { hasAnyRight } from '../core/account/rights'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen } from '../core/navigation'
import { tabBar } from '../core/ui'
import { laboratoryRights } from '../core/wire/rights'

export const laboratoryTabs = (activeTab?: 'gallery' | 'workingHours'): TemplateResult => {
  const tabs = [
    {
      id: 'idgoto_gallery',
      icon: 'images',
      label: Lang_txt[txt.gallery],
      active: activeTab === 'gallery',
      hidden: !hasAnyRight(laboratoryRights.editGallery),
      onTap: () => openScreen('HomeAplication_laboratoire_dentaire_p1-GalleryEdit', { target: 'content' }),
    },
    {
      id: 'idgoto_worktime',
      icon: 'clock',
      label: Lang_txt[txt.workingHours],
      active: activeTab === 'workingHours',
      hidden: !hasAnyRight(laboratoryRights.editWorkingHours),
      onTap: () => openScreen('HomeAplication_laboratoire_dentaire_p1-WorktimeEdit', { target: 'content' }),
    },
  ] as const
  return tabBar([...tabs], {
    id: 'page_info',
    label: Lang_txt[txt.laboratories],
    hidden: tabs.every(({ hidden }) => hidden),
  })
}
