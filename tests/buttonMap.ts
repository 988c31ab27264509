// Reads and updates docs/where-buttons-lead.md, which has one section for each screen. Tests run in parallel, so when they
// update the map, each writes its section to a file of its own. After the last test, this module joins the files.
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import type { FullConfig } from '@playwright/test'

const mapFile = 'docs/where-buttons-lead.md'
const updatesFolder = 'test-results/where-buttons-lead'

/** True when Playwright was started with "-u". */
export const isUpdating = ({ updateSnapshots }: FullConfig) => /all|changed/.test(updateSnapshots)

/** Reads a screen's section of the map, without its heading. */
export const readSection = (screen: string) => {
  const [, section = ''] = readFileSync(mapFile, 'utf8').split(`\n### ${screen}: `)
  return section.split('\n\n#')[0]?.trim() ?? ''
}

export const writeSection = (screen: string, section: string) => {
  mkdirSync(updatesFolder, { recursive: true })
  writeFileSync(`${updatesFolder}/${screen}`, section)
}

/** Playwright calls this after the last test. Screens that weren't tested keep their sections. */
export default async (config: FullConfig) => {
  if (!isUpdating(config) || !existsSync(updatesFolder)) return
  const { areas } = await import('./visits')
  const parts = Object.entries(areas).flatMap(([area, visits]) => {
    const sections = Object.keys(visits).map(screen => {
      const file = `${updatesFolder}/${screen}`
      const section = existsSync(file) ? readFileSync(file, 'utf8') : readSection(screen)
      return section && `### ${screen}: ${section}`
    })
    return [`## ${area}`, ...sections.filter(Boolean)]
  })
  const [introduction = ''] = readFileSync(mapFile, 'utf8').split('\n\n## ')
  writeFileSync(mapFile, `${[introduction, ...parts].join('\n\n')}\n`)
}
