import { spawnSync } from 'node:child_process'
import { resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vite'
import { VitePWA } from 'vite-plugin-pwa'
import vuetify from 'vite-plugin-vuetify'
import { sampleServer } from './sample/server/sampleServer.ts'
import { chunkGroups } from './src/start/chunkGroups.ts'
import { compileAhead } from './src/start/compileAheadPlugin.ts'
import { hostPage } from './src/start/hostPagePlugin.ts'
import { iconSprite } from './src/controls/icons/spritePlugin.ts'
import { hoverByMouse } from './src/styles/hoverPlugin.ts'

const deployment = resolve(process.env.CLIENT_CONFIG ?? 'src/core/configuration/sampleDeployment.json')
const { stdout: revision } = spawnSync('git', ['rev-parse', 'HEAD'], { encoding: 'utf8' })

/** Only lists the files of the build and builds the worker; the start registers it. */
const serviceWorker = VitePWA({
  strategies: 'injectManifest',
  srcDir: fileURLToPath(new URL('./src/start/worker', import.meta.url)),
  filename: 'serviceWorker.ts',
  injectRegister: false,
  manifest: false,
  injectManifest: {
    globPatterns: ['index.html', 'assets/*.{js,css,svg,webp}', 'assets/ornaments/*'],
    maximumFileSizeToCacheInBytes: 5_000_000,
  },
})

/** What only a report needs: no device keeps it ready. */
const isForReports = ({ facadeModuleId }: { facadeModuleId: string | null }): boolean =>
  /node_modules\/(jspdf|modern-screenshot|html2canvas|canvg)\//.test(facadeModuleId ?? '')

export default defineConfig({
  base: './',
  plugins: [
    vue(),
    vuetify(),
    sampleServer(),
    iconSprite(),
    hostPage(deployment),
    compileAhead(),
    serviceWorker,
  ],
  css: { postcss: { plugins: [hoverByMouse] } },
  resolve: {
    alias: {
      '@/core/configuration/sampleDeployment.json': deployment,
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
    'import.meta.env.VITE_REVISION': JSON.stringify(revision?.trim() ?? ''),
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
    rolldownOptions: {
      output: {
        assetFileNames: ({ originalFileNames: [path = ''] }) =>
          `assets/${path.includes('/ornaments/') ? 'ornaments/' : ''}[name]-[hash][extname]`,
        chunkFileNames: (chunk) => `assets/${isForReports(chunk) ? 'reports/' : ''}[name]-[hash].js`,
        codeSplitting: { groups: chunkGroups },
      },
    },
  },
})
