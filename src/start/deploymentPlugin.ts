import { existsSync, readFileSync } from 'node:fs'
import { dirname, resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import { inspect } from 'node:util'
import type { Plugin } from 'vite'
import type sampleDeployment from '../core/configuration/sampleDeployment.json'
import { findDeploymentErrors } from './findDeploymentErrors.ts'

/** The configuration of a deployment, as in its JSON file. */
export type Deployment = typeof sampleDeployment

export const sampleDeploymentFile = fileURLToPath(
  new URL('../core/configuration/sampleDeployment.json', import.meta.url),
)
/** The module with the books and numbers of the About page. `src/landing/about/firstPage.d.ts` declares it. */
const FIRST_PAGE_MODULE = 'virtual:first-page'

/** An error that Vite prints without a stack trace. Only its message helps to correct the configuration. */
class ConfigurationError extends Error {
  [inspect.custom](): string {
    return this.message
  }
}

export function readDeployment(file: string): Deployment {
  if (!existsSync(file)) throw new ConfigurationError(`Configuration file not found: ${file}`)
  const text = readFileSync(file, 'utf8')
  try {
    return JSON.parse(text) as Deployment
  } catch (error) {
    throw new ConfigurationError(`${file} is not valid JSON: ${(error as Error).message}`)
  }
}

/** Paths of covers are relative to the configuration file. */
const getCoverPath = (file: string, cover: string): string => resolve(dirname(file), cover)

function findConfigurationErrors(file: string): string[] {
  const deployment = readDeployment(file)
  const errors = findDeploymentErrors(deployment, readDeployment(sampleDeploymentFile))
  if (errors.length > 0) return errors
  return deployment.firstPage.popularBooks
    .map(({ cover }) => getCoverPath(file, cover))
    .filter((path) => !existsSync(path))
    .map((path) => `Cover image not found: ${path}`)
}

/** Returns the code of `FIRST_PAGE_MODULE`. It imports the covers, so that they become files of the build. */
function createFirstPageModule(file: string): string {
  const { popularBooks, ...libraryNumbers } = readDeployment(file).firstPage
  const covers = popularBooks.map(({ cover }) => JSON.stringify(getCoverPath(file, cover)))
  const books = popularBooks.map((book, index) => `{ ...${JSON.stringify(book)}, cover: cover${index} }`)
  return [
    ...covers.map((path, index) => `import cover${index} from ${path}`),
    `export const libraryNumbers = ${JSON.stringify(libraryNumbers)}`,
    `export const popularBooks = [${books.join(', ')}]`,
  ].join('\n')
}

/**
 * Vite plugin that replaces the sample configuration with the configuration file of a deployment. The build fails if
 * this file has errors.
 */
export function deploymentPlugin(file: string): Plugin {
  return {
    name: 'deployment',
    enforce: 'pre',
    config() {
      const errors = findConfigurationErrors(file)
      if (errors.length > 0) {
        throw new ConfigurationError(`Errors in the deployment configuration ${file}:\n${errors.join('\n')}`)
      }
      // The covers can be outside the project, where Vite's development server would refuse to read them.
      const covers = readDeployment(file).firstPage.popularBooks.map(({ cover }) => getCoverPath(file, cover))
      return { server: { fs: { allow: covers } } }
    },
    buildStart() {
      this.addWatchFile(file)
    },
    resolveId: (id) => (id === FIRST_PAGE_MODULE ? `\0${FIRST_PAGE_MODULE}` : undefined),
    load(id) {
      if (id === `\0${FIRST_PAGE_MODULE}`) return createFirstPageModule(file)
      if (id !== sampleDeploymentFile) return
      // Only the About page needs `firstPage`, and it imports `FIRST_PAGE_MODULE`.
      const { firstPage: _, ...settings } = readDeployment(file)
      return JSON.stringify(settings)
    },
  }
}
