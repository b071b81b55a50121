import { existsSync, readFileSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import type { Plugin, ResolvedConfig } from 'vite'
import { readDeployment } from './deploymentPlugin.ts'
import { createSecurityHeaders } from './createSecurityHeaders.ts'

/** Vite plugin that prints the security headers after a build, and sends them with the preview server. */
export function securityHeadersPlugin(deploymentFile: string): Plugin {
  /** The path of index.html in the build. */
  let indexHtml: string
  let isBuild: boolean
  const getHeaders = (): [string, string][] =>
    existsSync(indexHtml)
      ? Object.entries(createSecurityHeaders(readFileSync(indexHtml, 'utf8'), readDeployment(deploymentFile)))
      : []
  /** The preview server also returns index.html for paths without a file. */
  const isPage = (path: string): boolean =>
    /(\.html|\/[^.]*)$/.test(path) || !existsSync(join(dirname(indexHtml), path))
  return {
    name: 'security-headers',
    configResolved({ root, build, command }: ResolvedConfig) {
      isBuild = command === 'build'
      indexHtml = resolve(root, build.outDir, 'index.html')
    },
    closeBundle: {
      // Print the headers after Vite's list of files, where they are easier to notice.
      order: 'post',
      sequential: true,
      handler() {
        if (!isBuild) return
        const lines = getHeaders().map((header) => `\n  ${header.join(': ')}`)
        this.info(
          `Configure your web server to send these headers with index.html and 200.html:${lines.join('')}`,
        )
      },
    },
    configurePreviewServer({ middlewares }) {
      middlewares.use((request, response, next) => {
        const [path = ''] = request.url?.split('?') ?? []
        if (isPage(path)) {
          getHeaders().forEach((header) => response.setHeader(...header))
        }
        next()
      })
    },
  }
}
