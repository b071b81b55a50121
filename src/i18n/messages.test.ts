import { expect, test } from 'vitest'
import { loadMessageTable } from '@/i18n/loadMessageTable'
import type { MessageTable } from '@/i18n/MessageTable'

const tables = import.meta.glob<MessageTable>('./messages/**/*.json', { eager: true, import: 'default' })
const tableOf = (name: string): MessageTable => tables[`./messages/${name}.json`] ?? {}

const english = { ...tableOf('language.first.en'), ...tableOf('language.cmn.en') }
const languages = ['ar', 'de', 'es', 'fa', 'fr', 'it', 'pt', 'ru'].filter(
  (lang) => `./messages/language.cmn.${lang}.json` in tables,
)

/** Keys that only the translated tables hold. */
const withoutEnglish = [
  'MetaBlock.playButton.label',
  'ResetPassword.newpassword.label',
  'ResetPassword.button.changepassword.label',
  'Search.BooksMatchesWereFound.label',
  'Lookup',
  'ReadModeSettingsMenu.underlineMode.label',
  'ProgressToolbar.deleteReadingStatusAndStartReadingFromTheBeginning',
]
/** Texts that English shows as they stand. */
const ownKeys = [
  'ManagePublications.category.title.short stories',
  'ManagePublications.category.title.drama',
  'ManagePublications.category.title.religion',
  'Featured',
  'Courses',
  'All rights reserved.',
  'Terms of Use',
  'Privacy Policy',
  'Back to top',
  'The library cannot be reached',
  'Check your connection, or try again in a moment',
  'Try again',
]
const withoutEnglishIn: Record<string, string[]> = {
  it: ['PublicationDetails.level.label'],
  ru: [
    'ManagePublications.compilations.createCompilationsLabel',
    'Context.short.reportreportAboutErrors',
    'PresentPublication.error.contextMenu',
    'CompilationFooter.changes.save',
    'CompilationSelectionActionMenu.label.moveToSection',
    'CompilationSelectionActionMenu.label.duplicate',
    'CompilationSelectionActionMenu.label.delete',
    'CompilationSelectionActionMenu.label.shareToFB',
  ],
}

const markup = /<\/?(?:br|b|span)\b[^>]*>|&\w+;/g

/** What callers fill in, and whether there is markup: the same in every language. */
const shapeOf = (text: string) => ({
  filledIn: [
    ...(text.match(/\{[^}]*\}|%[sd]/g) ?? []),
    ...(text.replace(markup, '').match(/<\w+>/g) ?? []),
  ].sort(),
  hasMarkup: text.search(markup) >= 0,
})

const faultsOf = (table: MessageTable, source: MessageTable): string[] =>
  Object.entries(table)
    .filter(([key, text]) => {
      const original = source[key]
      if (typeof text !== 'string' || typeof original !== 'string') return original !== undefined
      const [shape, wanted] = [shapeOf(text), shapeOf(original)]
      return String(shape.filledIn) !== String(wanted.filledIn) || (shape.hasMarkup && !wanted.hasMarkup)
    })
    .map(([key]) => key)

test('English is complete', () => {
  expect(Object.keys({ ...english, ...tableOf('language.questions.en') }).length).toBeGreaterThanOrEqual(1720)
  expect(Object.keys(tableOf('language.editor.en'))).toHaveLength(76)
  expect(Object.keys(tableOf('locales-vorla/custom.language.cmn.en'))).toHaveLength(22)
  expect(Object.values(tableOf('language.editor.en'))).not.toContain('')
})

test.each([
  ['language.cmn.en', english],
  ['language.editor.en', tableOf('language.editor.en')],
  ['locales-vorla/custom.language.cmn.en', tableOf('locales-vorla/custom.language.cmn.en')],
])('the table %s can be loaded', async (name, table) => {
  expect(await loadMessageTable(name)).toEqual(table)
})

test.each(languages)('%s: every text takes what its English one takes', (lang) => {
  expect(faultsOf(tableOf(`language.cmn.${lang}`), english)).toEqual([])
})

test.each(languages)('%s: has the keys of the first screens and no key that nobody knows', (lang) => {
  const table = tableOf(`language.cmn.${lang}`)
  const carried = [...withoutEnglish, ...ownKeys, ...(withoutEnglishIn[lang] ?? [])]
  expect(Object.keys(table).filter((key) => !(key in english))).toEqual(expect.arrayContaining(carried))
  expect(Object.keys(table).filter((key) => !(key in english) && !carried.includes(key))).toEqual([])
  expect(Object.keys(table).length).toBeGreaterThan(1200)
})

test.each(languages)('%s: the second edition says again what names the product', (lang) => {
  const overrides = tableOf(`locales-vorla/custom.language.cmn.${lang}`)
  const source = tableOf('locales-vorla/custom.language.cmn.en')
  expect(Object.keys(overrides)).toEqual(Object.keys(source).slice(0, 14))
  expect(faultsOf(overrides, source)).toEqual([])
})
