import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'
import { categoryIcons, icons } from './icons.ts'

const folder = (path: string): string => fileURLToPath(new URL(path, import.meta.url))
const shapes = folder('../../../node_modules/@mdi/svg')
const brands = folder('../../../node_modules/simple-icons')
const folders: Record<string, string> = {
  mdi: join(shapes, 'svg'),
  brand: join(brands, 'icons'),
  own: folder('own'),
}

function symbolOf(id: string, source: string): string {
  const [set = '', name] = source.split('/')
  const file = join(folders[set] ?? '', `${name}.svg`)
  const [, viewBox, shape] =
    /<svg[^>]* viewBox="([^"]+)"[^>]*>(?:<title>.*?<\/title>)?(.+)<\/svg>/s.exec(
      readFileSync(file, 'utf8'),
    ) ?? []
  if (!viewBox || !shape) throw new Error(`The icon "${id}" finds no drawing in ${file}`)
  return `<symbol id="${id}" viewBox="${viewBox}">${shape.trim()}</symbol>`
}

const spriteOf = (table: Record<string, string>): string =>
  `<svg xmlns="http://www.w3.org/2000/svg">${Object.entries(table)
    .map(([id, source]) => symbolOf(id, source))
    .join('')}</svg>`

const sprites = {
  VITE_ICON_SPRITE: { name: 'icons', table: icons },
  VITE_CATEGORY_SPRITE: { name: 'category-icons', table: categoryIcons },
}
const markupModule = 'virtual:icon-sprite'

const fileNameOf = (name: string, sprite: string): string =>
  `assets/${name}-${createHash('sha256').update(sprite).digest('hex').slice(0, 8)}.svg`

/** Writes the icon sprites from their tables; an icon without its drawing fails the build. */
export function iconSpritePlugin(): Plugin {
  const files = new Map<string, Record<string, string>>()
  return {
    name: 'icon-sprite',
    config(_, { command }) {
      const addresses = Object.entries(sprites).map(([variable, { name, table }]) => {
        const file = fileNameOf(name, spriteOf(table))
        files.set(file, table)
        return [`import.meta.env.${variable}`, JSON.stringify(command === 'serve' ? `/${file}` : `./${file}`)]
      })
      return { define: Object.fromEntries(addresses) }
    },
    configureServer({ middlewares }) {
      middlewares.use((request, response, next) => {
        const table = files.get(request.url?.slice(1) ?? '')
        if (!table) return next()
        response.setHeader('Content-Type', 'image/svg+xml')
        response.end(spriteOf(table))
      })
    },
    resolveId: (id) => (id === markupModule ? `\0${markupModule}` : undefined),
    load: (id) =>
      id === `\0${markupModule}`
        ? `export default ${JSON.stringify(spriteOf({ ...icons, ...categoryIcons }))}`
        : undefined,
    generateBundle() {
      files.forEach((table, fileName) => this.emitFile({ type: 'asset', fileName, source: spriteOf(table) }))
      const source = [join(shapes, 'LICENSE'), join(brands, 'LICENSE.md')]
        .map((file) => readFileSync(file, 'utf8'))
        .join('\n\n')
      this.emitFile({ type: 'asset', fileName: 'assets/icons-licences.txt', source })
    },
  }
}
