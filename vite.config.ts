import { resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig, type UserConfig } from 'vite'
import { VitePWA } from 'vite-plugin-pwa'
import vuetify from 'vite-plugin-vuetify'
import { sampleServer } from './sample/server/sampleServer.ts'
import { chunkGroups } from './src/start/chunkGroups.ts'
import { compileHintsPlugin } from './src/start/compileHintsPlugin.ts'
import { deploymentPlugin, sampleDeploymentFile } from './src/start/deploymentPlugin.ts'
import { indexHtmlPlugin } from './src/start/indexHtmlPlugin.ts'
import { compressFilesPlugin } from './src/start/compressFilesPlugin.ts'
import { securityHeadersPlugin } from './src/start/securityHeadersPlugin.ts'
import { readRelease } from './src/start/readRelease.ts'
import { iconSpritePlugin } from './src/controls/icons/iconSpritePlugin.ts'
import { limitHoverToMouse } from './src/styles/limitHoverToMouse.ts'

const deploymentFile = process.env.CLIENT_CONFIG ? resolve(process.env.CLIENT_CONFIG) : sampleDeploymentFile

/**
 * Changes the configuration with which vite-plugin-pwa builds the service worker. Only warnings and errors are printed.
 * A deprecated option, which would cause a warning, is removed: it is needed only for dynamic imports, and the service
 * worker has none.
 */
function adjustWorkerBuild(config: UserConfig): void {
  config.logLevel = 'warn'
  const output = config.build?.rollupOptions?.output
  if (output && !Array.isArray(output)) delete output.inlineDynamicImports
}

/** Builds the service worker with its list of files to store. The application registers the worker itself. */
const serviceWorker = VitePWA({
  strategies: 'injectManifest',
  srcDir: fileURLToPath(new URL('./src/start/worker', import.meta.url)),
  filename: 'serviceWorker.ts',
  injectRegister: false,
  manifest: false,
  injectManifest: {
    buildPlugins: {
      vite: [deploymentPlugin(deploymentFile), { name: 'adjust-worker-build', config: adjustWorkerBuild }],
    },
    // Only pages with a file:// URL use the embedded icon sprite, and they have no service worker. Browsers request the
    // compressed .br files by the names of the original files.
    globIgnores: ['assets/_virtual_icon-sprite-*.js', '**/*.br'],
    globPatterns: ['index.html', 'assets/*.{js,css,svg,webp}', 'assets/ornaments/*'],
    maximumFileSizeToCacheInBytes: 5_000_000,
  },
})

/** Whether a chunk is only used to create reports. The service worker doesn't store these chunks. */
const isReportChunk = ({ facadeModuleId }: { facadeModuleId: string | null }): boolean =>
  /node_modules\/(jspdf|modern-screenshot|html2canvas|canvg)\//.test(facadeModuleId ?? '')

/**
 * Returns the folder that an image keeps in the build, or an empty string. The service worker stores "ornaments/", as
 * `globPatterns` above says, but not "unused/", because no page shows these images.
 */
const getImageFolder = (path: string): string => /\/((?:ornaments|unused)\/)/.exec(path)?.[1] ?? ''

export default defineConfig({
  base: './',
  plugins: [
    vue(),
    vuetify(),
    sampleServer(),
    iconSpritePlugin(),
    deploymentPlugin(deploymentFile),
    indexHtmlPlugin(deploymentFile),
    securityHeadersPlugin(deploymentFile),
    compileHintsPlugin(),
    compressFilesPlugin(),
    serviceWorker,
  ],
  // The development server may serve only these files of the project.
  server: { fs: { allow: ['index.html', 'src', 'public', 'node_modules'] } },
  css: { postcss: { plugins: [limitHoverToMouse] } },
  resolve: {
    alias: {
      '@': fileURLToPath(new URL('./src', import.meta.url)),
    },
    dedupe: ['vue'],
  },
  optimizeDeps: {
    // Vite prepares these packages when it starts. If it found them later, it would reload the page during a test.
    include: [
      'vue',
      'vuex',
      'vue-router',
      'vue-i18n',
      'pouchdb-browser',
      '@unhead/vue',
      '@unhead/vue/client',
      'cropperjs',
      'fastest-levenshtein',
      'jspdf',
      'modern-screenshot',
      'qr-code-styling',
      'quill',
      'simple-keyboard/build/index.modern.esm.js',
      'simple-keyboard-layouts/build/layouts/arabic',
      'simple-keyboard-layouts/build/layouts/farsi',
    ],
    exclude: ['vuetify'],
  },
  define: {
    __RELEASE__: JSON.stringify(readRelease()),
    // Leaves out unused parts of Vue and vue-i18n, such as the parser for messages: the application has its own.
    __VUE_I18N_FULL_INSTALL__: false,
    __VUE_I18N_LEGACY_API__: false,
    __INTLIFY_DROP_MESSAGE_COMPILER__: true,
    __INTLIFY_PROD_DEVTOOLS__: false,
    __VUE_OPTIONS_API__: false,
  },
  build: {
    // Never replaces the URL of a small file with a data: URL. The application adds ids to the URLs of icons, and
    // queries to those of images, which data: URLs don't support.
    assetsInlineLimit: 0,
    chunkSizeWarningLimit: 1500,
    license: { fileName: 'licences.md' },
    rolldownOptions: {
      // Hides warnings about the time that plugins need. They appear whenever the machine is busy.
      checks: { pluginTimings: false },
      output: {
        assetFileNames: ({ originalFileNames: [path = ''] }) =>
          `assets/${getImageFolder(path)}[name]-[hash][extname]`,
        chunkFileNames: (chunk) => `assets/${isReportChunk(chunk) ? 'reports/' : ''}[name]-[hash].js`,
        codeSplitting: { groups: chunkGroups },
      },
    },
  },
})
