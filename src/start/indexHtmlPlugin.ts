import { readFileSync } from 'node:fs'
import { escape } from 'es-toolkit'
import type { HtmlTagDescriptor, Plugin } from 'vite'
import { buildPagePattern } from './buildPagePattern.ts'
import { readDeployment, type Deployment } from './deploymentPlugin.ts'

const MANIFEST = 'application.webmanifest'

/**
 * Sets the order of Vuetify's cascade layers. Otherwise it would depend on which stylesheet of the build loads first.
 */
const layerOrder: HtmlTagDescriptor = {
  tag: 'style',
  children: '@layer vuetify-core, vuetify-components, vuetify-overrides, vuetify-utilities, vuetify-final;',
  injectTo: 'head-prepend',
}

/** Vite must not look for this file in the project, because it is created at the end of the build. */
const manifestLink: HtmlTagDescriptor = {
  tag: 'link',
  attrs: { rel: 'manifest', href: `./${MANIFEST}`, 'vite-ignore': true },
  injectTo: 'head',
}

/** Returns the values of the placeholders in index.html. */
const getPlaceholders = ({ brand, title, description }: Deployment): Record<string, string> => ({
  BRAND: brand,
  TITLE: escape(title),
  DESCRIPTION: escape(description),
  PAGES: buildPagePattern(readFileSync(new URL('./routes.ts', import.meta.url), 'utf8')),
})

/** Replaces placeholders such as `%BRAND%`. */
const fillPlaceholders = (html: string, values: Record<string, string>): string =>
  html.replace(/%([A-Z]+)%/g, (placeholder, name: string) => {
    const value = values[name]
    if (value === undefined) throw new Error(`index.html contains the unknown placeholder ${placeholder}`)
    return value
  })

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
 * Vite plugin that adds the title, description, icon and manifest of a deployment to index.html. The build also gets a
 * copy of this file with the name 200.html, which some hosting services need.
 */
export function indexHtmlPlugin(deploymentFile: string): Plugin {
  return {
    name: 'index-html',
    transformIndexHtml: {
      // Runs before Vite collects the files that index.html refers to, so that the icon becomes one of them.
      order: 'pre',
      handler(html, { path, server }) {
        // The pages for tests have no placeholders.
        if (path !== '/index.html') return [layerOrder]
        return {
          html: fillPlaceholders(html, getPlaceholders(readDeployment(deploymentFile))),
          // The development server has no manifest.
          tags: server ? [layerOrder] : [layerOrder, manifestLink],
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
        const manifest = createManifest(deployment, icon?.fileName)
        this.emitFile({ type: 'asset', fileName: MANIFEST, source: JSON.stringify(manifest) })
        this.emitFile({ type: 'asset', fileName: '200.html', source: page.source })
      },
    },
  }
}
