import { existsSync, readFileSync } from 'node:fs'
import { dirname, relative, resolve } from 'node:path'
import { visitImports } from './visitImports.js'

/**
 * In ms. A code editor keeps this module loaded while files change, so the imports must be read again from time to
 * time.
 */
const MAX_CACHE_AGE = 10_000
const importPattern = /\b(?:from|import)\s*\(?\s*'([@.][^']*)'/g

let cachedSince = 0
const importsByFile = new Map()

/** Returns the path of an imported script, or undefined for CSS, JSON and packages, which import none of our files. */
function findScript(root, importingFile, importPath) {
  const path = importPath.startsWith('@/')
    ? resolve(root, 'src', importPath.slice(2))
    : resolve(dirname(importingFile), importPath)
  return ['', '.ts']
    .map((ending) => path + ending)
    .find((name) => /\.(ts|vue|m?js)$/.test(name) && existsSync(name))
}

function listImports(root, file) {
  if (!importsByFile.has(file)) {
    const paths = [...readFileSync(file, 'utf8').matchAll(importPattern)].map(([, path]) => path)
    importsByFile.set(file, new Set(paths.map((path) => findScript(root, file, path)).filter(Boolean)))
  }
  return importsByFile.get(file)
}

/**
 * Returns the files through which `from` imports `to`, or undefined if it doesn't. Leaves out the files in
 * `visitedFiles`, which were searched before.
 */
function findImportChain(root, from, to, visitedFiles) {
  if (from === to) return [to]
  if (visitedFiles.has(from)) return undefined
  visitedFiles.add(from)
  for (const imported of listImports(root, from)) {
    const chain = findImportChain(root, imported, to, visitedFiles)
    if (chain) return [from, ...chain]
  }
  return undefined
}

/**
 * Reports files that import each other, also indirectly, because they can only be understood, moved and tested
 * together. Imports of types and dynamic imports count, too.
 */
export const noCircularImport = {
  meta: {
    messages: {
      circularImport:
        'Circular import: {{chain}}. Move what both files need into a file of its own, or pass it in as a parameter.',
    },
  },
  create(context) {
    const { cwd: root, filename: file } = context
    if (Date.now() - cachedSince > MAX_CACHE_AGE) {
      importsByFile.clear()
      cachedSince = Date.now()
    }
    const visitedFiles = new Set()
    return visitImports(({ source }) => {
      const imported = typeof source?.value === 'string' && findScript(root, file, source.value)
      const chain = imported && findImportChain(root, imported, file, visitedFiles)
      if (!chain) return
      const names = [file, ...chain].map((name) => relative(root, name).replaceAll('\\', '/'))
      context.report({ node: source, messageId: 'circularImport', data: { chain: names.join(' → ') } })
    })
  },
}
