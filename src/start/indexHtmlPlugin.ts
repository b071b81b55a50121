import { readFileSync } from 'node:fs'
import type { HtmlTagDescriptor, Plugin } from 'vite'
import { readDeployment, type Deployment } from './deploymentPlugin.ts'

const MANIFEST = 'application.webmanifest'

/** Creates the manifest, which lets browsers offer to install the application. */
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

/**
 * Returns a regular expression for the first part of every route except the one for publications. The script in
 * index.html uses it to recognise URLs of books. `routes.ts` is read as text, because Node.js cannot load its imports.
 */
const buildPagePattern = (): string =>
  [...readFileSync(new URL('./routes.ts', import.meta.url), 'utf8').matchAll(/path: '\/([\w-]+)(:?)/g)]
    .map(([, start = '', hasParameter]) => (hasParameter ? `${start}.*` : start))
    .join('|')

/**
 * Sets the order of Vuetify's cascade layers. Otherwise it would depend on which stylesheet of the build loads first.
 */
const layerOrder: HtmlTagDescriptor = {
  tag: 'style',
  children: '@layer vuetify-core, vuetify-components, vuetify-overrides, vuetify-utilities, vuetify-final;',
  injectTo: 'head-prepend',
}

/**
 * Vite plugin that adds the title, description, icon and manifest of a deployment to index.html. The build also gets a
 * copy of this file with the name 200.html, which some hosting services need.
 */
export function indexHtmlPlugin(deploymentFile: string): Plugin {
  return {
    name: 'index-html',
    transformIndexHtml: {
      // Runs before Vite collects the files that index.html refers to, so that the icon becomes one of them.
      order: 'pre',
      handler(html, { path }) {
        if (path !== '/index.html') return [layerOrder]
        const { brand, title, description } = readDeployment(deploymentFile)
        const icon = `/src/controls/icons/own/logo-${brand}.svg`
        return {
          html: html
            .replace('<body', `<body class="${brand}-app app-mode-reader"`)
            .replace('(PAGES)', `(${buildPagePattern()})`),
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
      // Runs after Vite has added index.html and the icon, whose name in the build is needed for the manifest.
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
