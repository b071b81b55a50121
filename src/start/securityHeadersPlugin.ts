import { existsSync, readFileSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import type { Plugin, ResolvedConfig } from 'vite'
import { readDeployment } from './deploymentPlugin.ts'
import { createSecurityHeaders } from './createSecurityHeaders.ts'

/** Names the headers that the built host page works with, and sends them where it is served from here. */
export function securityHeadersPlugin(deploymentFile: string): Plugin {
  let hostPage: string
  let isBuild: boolean
  const findHeaders = (): [string, string][] =>
    existsSync(hostPage)
      ? Object.entries(createSecurityHeaders(readFileSync(hostPage, 'utf8'), readDeployment(deploymentFile)))
      : []
  /** Where no other file lies, the host page answers. */
  const isPage = (path: string): boolean =>
    /(\.html|\/[^.]*)$/.test(path) || !existsSync(join(dirname(hostPage), path))
  return {
    name: 'protect-pages',
    configResolved({ root, build, command }: ResolvedConfig) {
      isBuild = command === 'build'
      hostPage = resolve(root, build.outDir, 'index.html')
    },
    closeBundle: {
      // After the list of files, where one sees it.
      order: 'post',
      sequential: true,
      handler() {
        if (!isBuild) return
        const lines = findHeaders().map((header) => `\n  ${header.join(': ')}`)
        this.info(`Send these headers with index.html and 200.html:${lines.join('')}`)
      },
    },
    configurePreviewServer({ middlewares }) {
      middlewares.use((request, response, next) => {
        const [path = ''] = request.url?.split('?') ?? []
        if (isPage(path)) {
          findHeaders().forEach((header) => response.setHeader(...header))
        }
        next()
      })
    },
  }
}
