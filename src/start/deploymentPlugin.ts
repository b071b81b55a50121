import { existsSync, readFileSync } from 'node:fs'
import { dirname, resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'
import type sampleDeployment from '../core/configuration/sampleDeployment.json'
import { findDeploymentErrors } from './findDeploymentErrors.ts'

export type Deployment = typeof sampleDeployment

export const sampleDeploymentFile = fileURLToPath(
  new URL('../core/configuration/sampleDeployment.json', import.meta.url),
)
const firstPage = 'virtual:first-page'

export function readDeployment(file: string): Deployment {
  const text = readFileSync(file, 'utf8')
  try {
    return JSON.parse(text) as Deployment
  } catch (error) {
    throw new Error(`${file} is no JSON: ${(error as Error).message}`)
  }
}

const coverPath = (file: string, cover: string): string => resolve(dirname(file), cover)

function findFaults(file: string): string[] {
  const deployment = readDeployment(file)
  const faults = findDeploymentErrors(deployment, readDeployment(sampleDeploymentFile))
  if (faults.length > 0) return faults
  const covers = deployment.firstPage.popularBooks.map(({ cover }) => cover)
  return covers
    .filter((cover) => !existsSync(coverPath(file, cover)))
    .map((cover) => `"${cover}" is no file.`)
}

/** The covers lie beside the deployment's file and become files of the build. */
function writeFirstPage(file: string): string {
  const { popularBooks, ...libraryNumbers } = readDeployment(file).firstPage
  const covers = popularBooks.map(({ cover }) => JSON.stringify(coverPath(file, cover)))
  const books = popularBooks.map((book, index) => `{ ...${JSON.stringify(book)}, cover: cover${index} }`)
  return [
    ...covers.map((path, index) => `import cover${index} from ${path}`),
    `export const libraryNumbers = ${JSON.stringify(libraryNumbers)}`,
    `export const popularBooks = [${books.join(', ')}]`,
  ].join('\n')
}

/** Takes in the file that says what one deployment sets, and refuses one that lacks something. */
export function deploymentPlugin(file: string): Plugin {
  return {
    name: 'deployment',
    enforce: 'pre',
    config() {
      const faults = findFaults(file)
      if (faults.length > 0) throw new Error(`${file} cannot be built:\n${faults.join('\n')}`)
      const covers = readDeployment(file).firstPage.popularBooks.map(({ cover }) => coverPath(file, cover))
      return { server: { fs: { allow: covers } } }
    },
    buildStart() {
      this.addWatchFile(file)
    },
    resolveId: (id) => (id === firstPage ? `\0${firstPage}` : undefined),
    load(id) {
      if (id === `\0${firstPage}`) return writeFirstPage(file)
      if (id !== sampleDeploymentFile) return
      // The first page alone needs its books.
      const { firstPage: _, ...settings } = readDeployment(file)
      return JSON.stringify(settings)
    },
  }
}
