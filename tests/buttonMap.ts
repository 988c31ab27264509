// docs/where-buttons-lead.md has a section for each screen. Tests that renew it run side by side, so each leaves its
// section in a folder, and the end of the run puts them together.
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import type { FullConfig } from '@playwright/test'

const map = 'docs/where-buttons-lead.md'
const renewed = 'test-results/where-buttons-lead'

/** Whether the run was started with "-u". */
export const isRenewing = ({ updateSnapshots }: FullConfig) => /all|changed/.test(updateSnapshots)

/** What stands between the screen's name and the next heading. */
export const knownSection = (screen: string) => {
  const [, section = ''] = readFileSync(map, 'utf8').split(`\n### ${screen}: `)
  return section.split('\n\n#')[0]?.trim() ?? ''
}

export const renewSection = (screen: string, section: string) => {
  mkdirSync(renewed, { recursive: true })
  writeFileSync(`${renewed}/${screen}`, section)
}

export default async (config: FullConfig) => {
  if (!isRenewing(config) || !existsSync(renewed)) return
  const { areas } = await import('./visits')
  const parts = Object.entries(areas).flatMap(([area, visits]) => {
    const sections = Object.keys(visits).map(screen => {
      const file = `${renewed}/${screen}`
      const section = existsSync(file) ? readFileSync(file, 'utf8') : knownSection(screen)
      return section && `### ${screen}: ${section}`
    })
    return [`## ${area}`, ...sections.filter(Boolean)]
  })
  const [introduction = ''] = readFileSync(map, 'utf8').split('\n\n## ')
  writeFileSync(map, `${[introduction, ...parts].join('\n\n')}\n`)
}
