import { expect, test } from 'vitest'
import { loadMessageTable } from '@/i18n/loadMessageTable'
import type { MessageTable } from '@/i18n/MessageTable'

const tables = import.meta.glob<MessageTable>('./messages/**/*.json', { eager: true, import: 'default' })
const getTable = (name: string): MessageTable => tables[`./messages/${name}.json`] ?? {}

const english = { ...getTable('language.first.en'), ...getTable('language.cmn.en') }
const languages = ['ar', 'de', 'es', 'fa', 'fr', 'it', 'pt', 'ru'].filter(
  (lang) => `./messages/language.cmn.${lang}.json` in tables,
)

/** Keys that exist in all translations, but not in English. */
const keysWithoutEnglish = [
  'MetaBlock.playButton.label',
  'ResetPassword.newpassword.label',
  'ResetPassword.button.changepassword.label',
  'Search.BooksMatchesWereFound.label',
  'Lookup',
  'ReadModeSettingsMenu.underlineMode.label',
  'ProgressToolbar.deleteReadingStatusAndStartReadingFromTheBeginning',
]
/** Keys that need no English message, because the key itself is the English text. */
const englishTextsAsKeys = [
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
/** More keys that do not exist in English, by the language that has them. */
const keysOfSingleLanguages: Record<string, string[]> = {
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

/**
 * Returns what a translation must have in common with the English text: its placeholders, and whether it has markup.
 */
const getStructure = (text: string) => ({
  placeholders: [
    ...(text.match(/\{[^}]*\}|%[sd]/g) ?? []),
    ...(text.replace(markup, '').match(/<\w+>/g) ?? []),
  ].sort(),
  hasMarkup: text.search(markup) >= 0,
})

/** Returns the keys whose translation has other placeholders than the original, or markup that the original lacks. */
const findWrongTranslations = (table: MessageTable, originals: MessageTable): string[] =>
  Object.entries(table)
    .filter(([key, text]) => {
      const original = originals[key]
      if (typeof text !== 'string' || typeof original !== 'string') return original !== undefined
      const [actual, expected] = [getStructure(text), getStructure(original)]
      return (
        String(actual.placeholders) !== String(expected.placeholders) ||
        (actual.hasMarkup && !expected.hasMarkup)
      )
    })
    .map(([key]) => key)

test('the English message files have the expected number of messages, and none for editors is empty', () => {
  expect(Object.keys({ ...english, ...getTable('language.questions.en') }).length).toBeGreaterThanOrEqual(
    1720,
  )
  expect(Object.keys(getTable('language.editor.en'))).toHaveLength(76)
  expect(Object.keys(getTable('locales-vorla/custom.language.cmn.en'))).toHaveLength(22)
  expect(Object.values(getTable('language.editor.en'))).not.toContain('')
})

test.each([
  ['language.cmn.en', english],
  ['language.editor.en', getTable('language.editor.en')],
  ['locales-vorla/custom.language.cmn.en', getTable('locales-vorla/custom.language.cmn.en')],
])('loadMessageTable loads the file "%s"', async (name, table) => {
  expect(await loadMessageTable(name)).toEqual(table)
})

test.each(languages)('all messages in "%s" have the same placeholders as the English ones', (lang) => {
  expect(findWrongTranslations(getTable(`language.cmn.${lang}`), english)).toEqual([])
})

test.each(languages)('the messages in "%s" are complete and have no unknown keys', (lang) => {
  const table = getTable(`language.cmn.${lang}`)
  const expectedKeys = [...keysWithoutEnglish, ...englishTextsAsKeys, ...(keysOfSingleLanguages[lang] ?? [])]
  const actualKeys = Object.keys(table).filter((key) => !(key in english))
  expect(actualKeys).toEqual(expect.arrayContaining(expectedKeys))
  expect(actualKeys.filter((key) => !expectedKeys.includes(key))).toEqual([])
  expect(Object.keys(table).length).toBeGreaterThan(1200)
})

test.each(languages)(
  'in the language "%s", the messages that name the product have their own text in the Vorla edition',
  (lang) => {
    const overrides = getTable(`locales-vorla/custom.language.cmn.${lang}`)
    const originals = getTable('locales-vorla/custom.language.cmn.en')
    // The other messages exist only in English.
    expect(Object.keys(overrides)).toEqual(Object.keys(originals).slice(0, 14))
    expect(findWrongTranslations(overrides, originals)).toEqual([])
  },
)
