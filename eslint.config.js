import { posix } from 'node:path'
import prettier from 'eslint-config-prettier'
import vue from 'eslint-plugin-vue'
import tseslint from 'typescript-eslint'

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
  'library/covers',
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

const placeOf = (path) => rooms.findIndex((room) => path.startsWith(`${room}/`))

const noImportUpwards = {
  meta: {
    messages: {
      upwards:
        '"{{room}}" lies below "{{higher}}" and cannot import from it: use its store keys, or an event.',
      unplaced: 'This folder has no place among the rooms yet: give it one in eslint.config.js.',
    },
  },
  create(context) {
    const file = context.filename.replaceAll('\\', '/').split('/src/').at(-1)
    const place = placeOf(file)
    if (place < 0) return { Program: (node) => context.report({ node, messageId: 'unplaced' }) }
    const check = ({ source }) => {
      const path = String(source?.value ?? '')
      const higher = placeOf(path.startsWith('.') ? posix.join(file, '..', path) : path.replace(/^@\//, ''))
      if (higher <= place) return
      context.report({
        node: source,
        messageId: 'upwards',
        data: { room: rooms[place], higher: rooms[higher] },
      })
    }
    return {
      ImportDeclaration: check,
      ImportExpression: check,
      ExportAllDeclaration: check,
      ExportNamedDeclaration: check,
    }
  },
}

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
    plugins: { rooms: { rules: { 'no-import-upwards': noImportUpwards } } },
    rules: { 'rooms/no-import-upwards': 'error' },
  },
  {
    // What need not be awaited says so with `void`.
    files: ['src/**/*.{ts,vue}'],
    languageOptions: { parserOptions: { projectService: true, extraFileExtensions: ['.vue'] } },
    rules: { '@typescript-eslint/no-floating-promises': 'error' },
  },
  prettier,
)
