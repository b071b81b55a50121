import { existsSync, readFileSync } from 'node:fs'
import { dirname, relative, resolve } from 'node:path'
import { visitImports } from './visitImports.js'

/** In ms. In an editor the rule lives on while files change; to read all of them takes a fraction of a second. */
const FRESH_FOR = 10_000
const importPattern = /\b(?:from|import)\s*\(?\s*'([@.][^']*)'/g

let readAt = 0
const importsByFile = new Map()

/** Only code can close a circle: sheets and data give nothing. */
function resolveImport(root, file, path) {
  const whole = path.startsWith('@/') ? resolve(root, 'src', path.slice(2)) : resolve(dirname(file), path)
  return ['', '.ts']
    .map((ending) => whole + ending)
    .find((name) => /\.(ts|vue|m?js)$/.test(name) && existsSync(name))
}

function listImports(root, file) {
  if (!importsByFile.has(file)) {
    const paths = [...readFileSync(file, 'utf8').matchAll(importPattern)].map(([, path]) => path)
    importsByFile.set(file, new Set(paths.map((path) => resolveImport(root, file, path)).filter(Boolean)))
  }
  return importsByFile.get(file)
}

function findWay(root, from, to, seen) {
  if (from === to) return [to]
  if (seen.has(from)) return undefined
  seen.add(from)
  for (const next of listImports(root, from)) {
    const way = findWay(root, next, to, seen)
    if (way) return [from, ...way]
  }
  return undefined
}

/**
 * Files that import each other can only be read, moved and tested as one. So types count as much as what runs, and what
 * is imported late as much as what comes at once.
 */
export const noImportCircles = {
  meta: {
    messages: {
      circle:
        'These files import each other: {{way}}. Give what both need a file of its own, or hand in an interface.',
    },
  },
  create(context) {
    const { cwd: root, filename: file } = context
    if (Date.now() - readAt > FRESH_FOR) {
      importsByFile.clear()
      readAt = Date.now()
    }
    const seen = new Set()
    const check = ({ source }) => {
      const imported = typeof source?.value === 'string' && resolveImport(root, file, source.value)
      const way = imported && findWay(root, imported, file, seen)
      if (!way) return
      const names = [file, ...way].map((name) => relative(root, name).replaceAll('\\', '/'))
      context.report({ node: source, messageId: 'circle', data: { way: names.join(' → ') } })
    }
    return visitImports(check)
  },
}
