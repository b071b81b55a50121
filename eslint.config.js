import prettier from 'eslint-config-prettier'
import vue from 'eslint-plugin-vue'
import tseslint from 'typescript-eslint'
import { noCircularImport } from './lint/noCircularImport.js'
import { noLaterLayer } from './lint/noLaterLayer.js'

/**
 * The layers of `src/`. Each may import only from itself and from the layers before it. Large layers are split into
 * their folders, for which the same rule applies. An entry such as "library" then means the files that are in none of
 * its folders.
 */
const layers = [
  'styles',
  'core',
  'platform',
  'data',
  'i18n',
  'controls',
  'search',
  'layouts',
  'assets',
  'session',
  'library/records',
  'library/catalogue',
  'library/categoryImages',
  'library/loading',
  'library/profiles',
  'library/details',
  'library/store',
  'library/cards',
  'library/recent',
  'library/categoryRow',
  'library/filter',
  'library/page',
  'library/listings',
  'library/categoryPage',
  'library/offline',
  'library',
  'reader/parts',
  'reader/text',
  'reader/publication',
  'reader/narration',
  'reader/opening',
  'reader/following',
  'reader/search',
  'reader/tracking',
  'reader/selection',
  'reader/panel',
  'reader/view',
  'materials/exercises',
  'materials/records',
  'materials/categories',
  'materials/saving',
  'materials/marks',
  'materials/annotations',
  'materials/notes',
  'materials/margin',
  'materials/tests',
  'materials/study',
  'materials/info',
  'materials/list',
  'materials/courses',
  'materials',
  'compilations',
  'progress',
  'assessment',
  'dashboard',
  'dictionary',
  'account',
  'editor',
  'landing',
  'start',
]

/** Tests and their helpers may import from every layer. */
const testFiles = ['**/*.test.ts', '**/*ForTest.ts']

export default tseslint.config(
  { ignores: ['dist', '.sample'] },
  ...tseslint.configs.recommended,
  ...vue.configs['flat/recommended'],
  {
    files: ['**/*.vue'],
    languageOptions: { parserOptions: { parser: tseslint.parser } },
  },
  {
    rules: {
      eqeqeq: ['error', 'always', { null: 'ignore' }],
      'vue/multi-word-component-names': 'off',
      'vue/require-default-prop': 'off',
      // The type `SafeMarkup` ensures that the markup is safe.
      'vue/no-v-html': 'off',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', ignoreRestSiblings: true }],
    },
  },
  {
    files: ['src/**/*.{ts,vue}'],
    ignores: testFiles,
    plugins: { layers: { rules: { 'no-later-layer': noLaterLayer(layers) } } },
    rules: { 'layers/no-later-layer': 'error' },
  },
  {
    ignores: testFiles,
    plugins: { imports: { rules: { 'no-circular-import': noCircularImport } } },
    rules: { 'imports/no-circular-import': 'error' },
  },
  prettier,
)
