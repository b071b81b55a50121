import prettier from 'eslint-config-prettier'
import vue from 'eslint-plugin-vue'
import tseslint from 'typescript-eslint'
import { noImportCircles } from './lint/noImportCircles.js'
import { noImportUpwards } from './lint/noImportUpwards.js'

/**
 * The rooms of `src/`, from the ground up: each may import what lies below it. The folders of a large room have such an
 * order too; where the room itself stands behind them, it is the files that lie beside them.
 */
const rooms = [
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
  'library/categoryPictures',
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
  'dictionary',
  'account',
  'editor',
  'landing',
  'start',
]

/** Tests and their helpers may set up whatever they need. */
const testFiles = ['**/*.test.ts', '**/*ForTest.ts']

export default tseslint.config(
  { ignores: ['dist', '.sample', 'node_modules', 'sample/library/**/*.md'] },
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
      // Markup passes core/SafeMarkup before it gets here.
      'vue/no-v-html': 'off',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', ignoreRestSiblings: true }],
    },
  },
  {
    files: ['src/**/*.{ts,vue}'],
    ignores: testFiles,
    plugins: { rooms: { rules: { 'no-import-upwards': noImportUpwards(rooms) } } },
    rules: { 'rooms/no-import-upwards': 'error' },
  },
  {
    ignores: testFiles,
    plugins: { files: { rules: { 'no-import-circles': noImportCircles } } },
    rules: { 'files/no-import-circles': 'error' },
  },
  {
    // What need not be awaited says so with `void`.
    files: ['src/**/*.{ts,vue}'],
    languageOptions: { parserOptions: { projectService: true, extraFileExtensions: ['.vue'] } },
    rules: { '@typescript-eslint/no-floating-promises': 'error' },
  },
  prettier,
)
