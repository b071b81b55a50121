import { readFileSync } from 'node:fs'
import type { HtmlTagDescriptor, Plugin } from 'vite'
import { readDeployment, type Deployment } from './deploymentPlugin.ts'

const MANIFEST = 'application.webmanifest'

/** What a browser needs to know before it offers to install the application. */
const createManifest = ({ brandName, title, description }: Deployment, icon = ''): object => ({
  name: title,
  short_name: brandName,
  description,
  start_url: './',
  scope: './',
  display: 'standalone',
  background_color: '#ffffff',
  theme_color: '#ffffff',
  icons: [{ src: icon, sizes: 'any', type: 'image/svg+xml', purpose: 'any' }],
})

/** How the addresses of all pages but the books' begin, as a pattern; some words go on with a value. */
const findPageWords = (): string =>
  [...readFileSync(new URL('./routes.ts', import.meta.url), 'utf8').matchAll(/path: '\/([\w-]+)(:?)/g)]
    .map(([, word = '', hasValue]) => (hasValue ? `${word}.*` : word))
    .join('|')

/** The built sheets arrive in any order; the layers of the control kit must keep theirs. */
const layerOrder: HtmlTagDescriptor = {
  tag: 'style',
  children: '@layer vuetify-core, vuetify-components, vuetify-overrides, vuetify-utilities, vuetify-final;',
  injectTo: 'head-prepend',
}

/** Writes into the host page what its deployment says of itself; servers that ask for a "200.html" get one too. */
export function indexHtmlPlugin(deploymentFile: string): Plugin {
  return {
    name: 'host-page',
    transformIndexHtml: {
      // Before the build collects the files that the page names.
      order: 'pre',
      handler(html, { path }) {
        if (path !== '/index.html') return [layerOrder]
        const { brand, title, description } = readDeployment(deploymentFile)
        const icon = `/src/controls/icons/own/logo-${brand}.svg`
        return {
          html: html
            .replace('<body', `<body class="${brand}-app app-mode-reader"`)
            .replace('PAGES', findPageWords()),
          tags: [
            layerOrder,
            { tag: 'title', children: title, injectTo: 'head' },
            { tag: 'meta', attrs: { name: 'description', content: description }, injectTo: 'head' },
            { tag: 'link', attrs: { rel: 'icon', href: icon }, injectTo: 'head' },
          ],
        }
      },
    },
    generateBundle: {
      order: 'post',
      handler(_, bundle) {
        const page = bundle['index.html']
        if (page?.type !== 'asset') return
        const deployment = readDeployment(deploymentFile)
        const icon = Object.values(bundle).find(
          (file) => file.type === 'asset' && file.names.includes(`logo-${deployment.brand}.svg`),
        )
        this.emitFile({
          type: 'asset',
          fileName: MANIFEST,
          source: JSON.stringify(createManifest(deployment, icon?.fileName)),
        })
        page.source = String(page.source).replace(
          '</head>',
          `  <link rel="manifest" href="./${MANIFEST}">\n  </head>`,
        )
        this.emitFile({ type: 'asset', fileName: '200.html', source: page.source })
      },
    },
  }
}
