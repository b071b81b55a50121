import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'
import { categoryIcons, icons } from './icons.ts'

const resolvePath = (path: string): string => fileURLToPath(new URL(path, import.meta.url))
const mdiFolder = resolvePath('../../../node_modules/@mdi/svg')
const simpleIconsFolder = resolvePath('../../../node_modules/simple-icons')
const folders: Record<string, string> = {
  mdi: join(mdiFolder, 'svg'),
  brand: join(simpleIconsFolder, 'icons'),
  own: resolvePath('own'),
}

/** `source` is a path from the tables in `icons.ts`, such as "mdi/close". */
function buildSymbol(id: string, source: string): string {
  const [set = '', name] = source.split('/')
  const file = join(folders[set] ?? '', `${name}.svg`)
  const [, viewBox, shape] =
    /<svg[^>]* viewBox="([^"]+)"[^>]*>(?:<title>.*?<\/title>)?(.+)<\/svg>/s.exec(
      readFileSync(file, 'utf8'),
    ) ?? []
  if (!viewBox || !shape) throw new Error(`No SVG found for the icon "${id}" in ${file}`)
  return `<symbol id="${id}" viewBox="${viewBox}">${shape.trim()}</symbol>`
}

const buildSprite = (table: Record<string, string>): string =>
  `<svg xmlns="http://www.w3.org/2000/svg">${Object.entries(table)
    .map(([id, source]) => buildSymbol(id, source))
    .join('')}</svg>`

const sprites = {
  VITE_ICON_SPRITE: { name: 'icons', table: icons },
  VITE_CATEGORY_SPRITE: { name: 'category-icons', table: categoryIcons },
}
/**
 * The name of a virtual module that contains all icons. `embedSprite` imports it for pages that were opened from a
 * file, because browsers then refuse icons from other files.
 */
const embeddedSpriteModule = 'virtual:icon-sprite'
/** By convention, "\0" keeps other plugins from looking for a file with this name. */
const resolvedSpriteModule = `\0${embeddedSpriteModule}`

const getFileName = (name: string, sprite: string): string =>
  `assets/${name}-${createHash('sha256').update(sprite).digest('hex').slice(0, 8)}.svg`

/**
 * Vite plugin that builds the icon sprites from the tables in `icons.ts`. The build fails if an SVG file is missing.
 */
export function iconSpritePlugin(): Plugin {
  /** The icons of each sprite, by the name of its file. */
  const tablesByFileName = new Map<string, Record<string, string>>()
  return {
    name: 'icon-sprite',
    config(_, { command }) {
      const constants = Object.entries(sprites).map(([variable, { name, table }]) => {
        const file = getFileName(name, buildSprite(table))
        tablesByFileName.set(file, table)
        // The built application can be in any folder of its server, so it needs a relative URL.
        return [`import.meta.env.${variable}`, JSON.stringify(command === 'serve' ? `/${file}` : `./${file}`)]
      })
      return { define: Object.fromEntries(constants) }
    },
    configureServer({ middlewares }) {
      middlewares.use((request, response, next) => {
        const table = tablesByFileName.get(request.url?.slice(1) ?? '')
        if (!table) return next()
        // Built again for each request, so that a changed SVG file appears after a reload.
        response.setHeader('Content-Type', 'image/svg+xml')
        response.end(buildSprite(table))
      })
    },
    resolveId: (id) => (id === embeddedSpriteModule ? resolvedSpriteModule : undefined),
    load: (id) =>
      id === resolvedSpriteModule
        ? `export default ${JSON.stringify(buildSprite({ ...icons, ...categoryIcons }))}`
        : undefined,
    generateBundle() {
      tablesByFileName.forEach((table, fileName) =>
        this.emitFile({ type: 'asset', fileName, source: buildSprite(table) }),
      )
      const source = [join(mdiFolder, 'LICENSE'), join(simpleIconsFolder, 'LICENSE.md')]
        .map((file) => readFileSync(file, 'utf8'))
        .join('\n\n')
      this.emitFile({ type: 'asset', fileName: 'assets/icons-licences.txt', source })
    },
  }
}
