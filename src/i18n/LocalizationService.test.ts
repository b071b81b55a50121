/*
 * Checks how messages are looked up, layered, cached and rendered when the language changes. The
 * table loader is replaced by one that serves the small tables below, so a test can make a load
 * fail or wait. The tests share the service's context, `localStorage` and this mock, which are set
 * up again before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { computed } from 'vue'
import { createTranslationRuntime } from '@/i18n/createTranslationRuntime'
import { loadMessageTable } from '@/i18n/loadMessageTable'
import { localize, LocalizationService } from '@/i18n/LocalizationService'
import { localizeMarkup } from '@/i18n/localizeMarkup'
import english from '@/i18n/messages/language.cmn.en.json'
import type { MessageTable } from '@/i18n/MessageTable'

// With `spy`, the real loader stays behind the mock, so `mockRestore` can bring it back for the
// FAQ test.
vi.mock('@/i18n/loadMessageTable', { spy: true })

/**
 * `ProductName` is in several tables with different values, so the result shows which layer won. A
 * name that is not listed loads as an empty table.
 */
const tables: Record<string, MessageTable> = {
  'language.cmn.en': english,
  'language.cmn.de': { Save: 'Speichern', ProductName: 'Lanternbook' },
  'language.cmn.fr': { Save: 'Enregistrer' },
  'language.editor.en': { 'Essay.label': 'Essay', ProductName: 'Editor' },
  'locales-vorla/custom.language.cmn.de': { ProductName: 'Vorla' },
  'locales-vorla/custom.language.cmn.en': {
    'DeleteAccount.warn.header': 'Before Deleting Your Vorla Account',
  },
}
const cacheKey = 'languages-reader_languages-reader'
/**
 * Gives null if nothing is cached, because the fallback text `null` is itself parsed as JSON.
 */
const readCache = () => JSON.parse(localStorage.getItem(cacheKey) ?? 'null')

const { changeLanguage, loadAllEnglishMessages, getDefaultSettings, loadFaq, getFaqSections, setContext } =
  LocalizationService

// The mock must have its implementation before the English messages are loaded. `mockClear` comes
// last: it forgets the calls made during setup but keeps the implementation, so tests count only
// their own loads.
beforeEach(async () => {
  localStorage.clear()
  vi.mocked(loadMessageTable).mockImplementation(async (name) => tables[name] ?? {})
  setContext(createTranslationRuntime())
  await loadAllEnglishMessages()
  vi.mocked(loadMessageTable).mockClear()
})

// Unknown and empty keys come back as they are. A placeholder that no parameter matches, such as
// `{membership.length}` when only `length` is given, stays in the text.
test.each([
  ['ValidationError.numberRange', { min: 1, max: 5 }, 'Should be from 1 to 5'],
  ['FAQ.title', {}, 'Frequently<br />asked questions'],
  ['Time:', {}, 'Time:'],
  ['', {}, ''],
  ['VocabularyAssessment.Welcome.title', {}, 'Discover your\nReading Level'],
  ['BeginNewStudy.students.label', { length: 3 }, 'Students: {membership.length}'],
  ['No.such.key', {}, 'No.such.key'],
])('localize("%s", %o) returns "%s"', (key, params, text) => {
  expect(localize(key, params)).toBe(text)
})

test('a new language changes the visible texts, and missing translations are shown in English', async () => {
  const label = computed(() => localize('Save'))
  // Reading the value here makes the computed cache it, so the later `Speichern` proves that a
  // language change invalidates it.
  expect(label.value).toBe('Save')
  await changeLanguage('de', 'qor', 'reader')
  expect(label.value).toBe('Speichern')
  expect(localize('Delete')).toBe('Delete')
  expect(document.cookie).toContain('i18n_redirected=de')
})

test('loadFaq tries again after a failure, and the questions are shown in English in other languages', async () => {
  vi.mocked(loadMessageTable).mockRejectedValueOnce(new TypeError('Failed to fetch'))
  expect(await loadFaq()).toBe(false)
  // The small tables contain no FAQ, so the sections counted below have to come from the real
  // loader.
  vi.mocked(loadMessageTable).mockRestore()
  await changeLanguage('de', 'qor', 'reader')
  expect(await loadFaq()).toBe(true)
  expect(Object.keys(getFaqSections('vorla'))).toHaveLength(5)
})

test('messages of the edition override those for editors, and messages for editors override the general ones', async () => {
  await changeLanguage('de', 'vorla', 'editor')
  expect(localize('ProductName')).toBe('Vorla')
  // Polled because the messages for editors may arrive after `changeLanguage` has resolved.
  await expect.poll(() => localize('Essay.label')).toBe('Essay')
  // The German tables lack this key, so the text comes from the edition's English table.
  expect(localize('DeleteAccount.warn.header')).toBe('Before Deleting Your Vorla Account')
  const { messages } = (await getDefaultSettings('qor', 'editor')).vueI18n
  expect(messages.en?.ProductName).toBe('Editor')
})

test('cached messages are shown immediately and refreshed afterwards', async () => {
  // `Sichern` differs from the loaded `Speichern`, which tells the cached text from the refreshed
  // one.
  localStorage.setItem(cacheKey, JSON.stringify({ de: { Save: 'Sichern' }, $groupName: 'languages-reader' }))
  await changeLanguage('de', 'qor', 'reader')
  expect(localize('Save')).toBe('Sichern')
  await expect.poll(() => localize('Save')).toBe('Speichern')
  expect(readCache()).toEqual({ de: tables['language.cmn.de'], $groupName: 'languages-reader' })
})

test('cached messages are kept if the application starts offline', async () => {
  const cached = { de: { Save: 'Speichern' }, $groupName: 'languages-reader' }
  localStorage.setItem(cacheKey, JSON.stringify(cached))
  vi.mocked(loadMessageTable).mockRejectedValue(new TypeError('Failed to fetch'))
  await changeLanguage('de', 'qor', 'reader')
  await new Promise(requestAnimationFrame)
  // Without this check, the test would also pass if no load had been attempted and the cache had
  // simply been left alone.
  expect(loadMessageTable).toHaveBeenCalled()
  expect(readCache()).toEqual(cached)
})

test('if two languages are requested quickly one after the other, the second one stays', async () => {
  let deliverGerman = () => {}
  vi.mocked(loadMessageTable).mockImplementation(async (name) => {
    // Each German load waits for its own promise and overwrites `deliverGerman`, so a call
    // releases only the latest one.
    if (name === 'language.cmn.de') await new Promise<void>((resolve) => (deliverGerman = resolve))
    return tables[name] ?? {}
  })
  // Not awaited yet, since the German load cannot finish before `deliverGerman` is called.
  const german = changeLanguage('de', 'qor', 'reader')
  await changeLanguage('fr', 'qor', 'reader')
  await expect.poll(readCache).toMatchObject({ fr: {} })
  deliverGerman()
  await german
  await expect.poll(() => vi.mocked(loadMessageTable).mock.calls.length).toBe(4)
  // Called again in case a German load that began after the first release is waiting. French must
  // survive that late result too, both on screen and in the cache.
  deliverGerman()
  await new Promise(requestAnimationFrame)
  expect(localize('Save')).toBe('Enregistrer')
  expect(readCache()).not.toHaveProperty('de')
})

test('a value in a message with markup is escaped', () => {
  const page = document.createElement('p')
  page.innerHTML = localizeMarkup('ManagePersonalMessages.preview.studyClass.closed.label', {
    courseName: 'Verse & Prose <2027>',
  })
  // `textContent` undoes one level of escaping, so a value escaped twice would show up here as
  // `&amp;`.
  expect(page.textContent).toBe('The course Verse & Prose <2027> is closed')
  expect(page.querySelector('b')?.textContent).toBe('Verse & Prose <2027>')
})

test('placeholders in angle brackets become links, but only if the URL is safe', () => {
  const page = document.createElement('p')
  page.innerHTML = localizeMarkup('App.Login.message', undefined, {
    termsOfUse: { text: 'Terms <1>', href: 'https://example.org/?a=1&b=2' },
    privacyPolicy: { text: 'Privacy', href: 'javascript:alert(1)' },
  })
  expect(page.textContent).toBe('By signing up, you agree toour Terms <1> and Privacy')
  // Two links are passed but one anchor is expected: the `javascript:` URL gets none, while its
  // text `Privacy` still appears in the sentence. The `&` in the other URL must come through
  // unchanged.
  expect([...page.querySelectorAll('a')].map((link) => link.href)).toEqual(['https://example.org/?a=1&b=2'])
})
