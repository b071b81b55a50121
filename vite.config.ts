import { resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig, type UserConfig } from 'vite'
import { VitePWA } from 'vite-plugin-pwa'
import vuetify from 'vite-plugin-vuetify'
import { sampleServer } from './sample/server/sampleServer.ts'
import { chunkGroups } from './src/start/chunkGroups.ts'
import { compileAhead } from './src/start/compileAheadPlugin.ts'
import { deployment, sampleFile } from './src/start/deploymentPlugin.ts'
import { hostPage } from './src/start/hostPagePlugin.ts'
import { packFiles } from './src/start/packFilesPlugin.ts'
import { protectPages } from './src/start/protectPagesPlugin.ts'
import { readRelease } from './src/start/readRelease.ts'
import { iconSprite } from './src/controls/icons/spritePlugin.ts'
import { limitHoverToMouse } from './src/styles/limitHoverToMouse.ts'

const deploymentFile = process.env.CLIENT_CONFIG ? resolve(process.env.CLIENT_CONFIG) : sampleFile

/** The plug-in asks for one file in a way that the build warns of; the worker imports nothing later. */
function dropOldOption({ build }: UserConfig): void {
  const output = build?.rollupOptions?.output
  if (output && !Array.isArray(output)) delete output.inlineDynamicImports
}

/** Only lists the files of the build and builds the worker; the start registers it. */
const serviceWorker = VitePWA({
  strategies: 'injectManifest',
  srcDir: fileURLToPath(new URL('./src/start/worker', import.meta.url)),
  filename: 'serviceWorker.ts',
  injectRegister: false,
  manifest: false,
  injectManifest: {
    buildPlugins: { vite: [deployment(deploymentFile), { name: 'current-options', config: dropOldOption }] },
    // Pages opened from a file alone take the sprite in, and those have no worker.
    // Nobody asks for a packed file by its name.
    globIgnores: ['assets/_virtual_icon-sprite-*.js', '**/*.br'],
    globPatterns: ['index.html', 'assets/*.{js,css,svg,webp}', 'assets/ornaments/*'],
    maximumFileSizeToCacheInBytes: 5_000_000,
  },
})

/** What only a report needs: no device keeps it ready. */
const isForReports = ({ facadeModuleId }: { facadeModuleId: string | null }): boolean =>
  /node_modules\/(jspdf|modern-screenshot|html2canvas|canvg)\//.test(facadeModuleId ?? '')

/** A folder of pictures is kept ready on devices as a whole, or not at all. */
const findPictureFolder = (path: string): string => /\/((?:ornaments|undrawn)\/)/.exec(path)?.[1] ?? ''

export default defineConfig({
  base: './',
  plugins: [
    vue(),
    vuetify(),
    sampleServer(),
    iconSprite(),
    deployment(deploymentFile),
    hostPage(deploymentFile),
    protectPages(deploymentFile),
    compileAhead(),
    packFiles(),
    serviceWorker,
  ],
  // What a page of the development server can read; the rest of this folder is nobody's business.
  server: { fs: { allow: ['index.html', 'src', 'public', 'node_modules'] } },
  css: { postcss: { plugins: [limitHoverToMouse] } },
  resolve: {
    alias: {
      '@': fileURLToPath(new URL('./src', import.meta.url)),
    },
    dedupe: ['vue'],
  },
  optimizeDeps: {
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
    // Texts have a plain compiler of their own, and nobody uses the older interface.
    __VUE_I18N_FULL_INSTALL__: false,
    __VUE_I18N_LEGACY_API__: false,
    __INTLIFY_DROP_MESSAGE_COMPILER__: true,
    __INTLIFY_PROD_DEVTOOLS__: false,
    __VUE_OPTIONS_API__: false,
  },
  // Sprites and pictures are addressed by id and by query, which a data address cannot take.
  build: {
    assetsInlineLimit: 0,
    chunkSizeWarningLimit: 1500,
    license: { fileName: 'licences.md' },
    rolldownOptions: {
      output: {
        assetFileNames: ({ originalFileNames: [path = ''] }) =>
          `assets/${findPictureFolder(path)}[name]-[hash][extname]`,
        chunkFileNames: (chunk) => `assets/${isForReports(chunk) ? 'reports/' : ''}[name]-[hash].js`,
        codeSplitting: { groups: chunkGroups },
      },
    },
  },
})
