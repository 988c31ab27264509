// docs/where-buttons-lead.md has a section for each screen. Tests read their own; those that renew it run side by side, so
// each leaves its section in a folder, and the end of the run puts them together.
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

const map = 'docs/where-buttons-lead.md'
const renewed = 'test-results/where-buttons-lead'

/** The lines that stand between the screen's name and the next heading. */
export const knownSection = (screen: string) => {
  const [, section = ''] = readFileSync(map, 'utf8').split(`\n### ${screen}: `)
  return section.split('\n\n#')[0]?.trim() ?? ''
}

export const renewSection = (screen: string, section: string) => {
  mkdirSync(renewed, { recursive: true })
  writeFileSync(join(renewed, screen), section)
}

export default async () => {
  if (!existsSync(renewed)) return
  const { areas } = await import('./visits')
  const fresh = new Set(readdirSync(renewed))
  const sectionOf = (screen: string) =>
    fresh.has(screen) ? readFileSync(join(renewed, screen), 'utf8') : knownSection(screen)
  const [introduction] = readFileSync(map, 'utf8').split('\n## ')
  const parts = Object.entries(areas).flatMap(([area, visits]) => {
    const screens = Object.keys(visits).flatMap(screen => {
      const section = sectionOf(screen)
      return section ? [`### ${screen}: ${section}`] : []
    })
    return [`## ${area}`, ...screens]
  })
  writeFileSync(map, `${[introduction?.trim(), ...parts].join('\n\n')}\n`)
}
