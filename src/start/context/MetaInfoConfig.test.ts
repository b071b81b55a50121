import { afterEach, expect, test, vi } from 'vitest'
import { AssetsManager } from '@/assets/AssetsManager'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { DateUtils } from '@/core/utilities/DateUtils'
import { SeoTexts } from '@/landing/SeoTexts'
import {
  getAboutContext,
  getAuthorPageHeadInfo,
  getBookPageHeadInfo,
  getCategoryPageHeadInfo,
  getEmptyHeadInfo,
  getGenrePageHeadInfo,
  shortenDescription,
} from '@/start/context/MetaInfoConfig'

const { clientReaderUrl } = BuiltInConfiguration

afterEach(() => Object.values(SeoTexts).forEach((texts) => texts.splice(0)))

test.each([
  ['as it is with 155 characters', 'a. '.repeat(51) + 'bc', 'a. '.repeat(51) + 'bc'],
  ['its first sentence', `${'word '.repeat(8)}end. ${'b'.repeat(155)}`, `${'word '.repeat(8)}end.`],
  ['as many whole words as fit', 'word '.repeat(60), 'word '.repeat(31).trim()],
  ['155 characters of a single word', 'a'.repeat(300), 'a'.repeat(155)],
])('a description is %s', (_, text, expected) => {
  expect(shortenDescription(text)).toBe(expected)
})

test('the head of a book page falls back on what the book has', async () => {
  vi.spyOn(AssetsManager, 'buildBookCoverPath').mockResolvedValue('')
  const { meta, link, title } = await getBookPageHeadInfo(
    { fileName: 'fox', title: 'The fox' },
    BuiltInConfiguration,
  )
  const contents = Object.fromEntries(meta.map(({ hid, content }) => [hid, content]))
  expect(title).toBe('The fox')
  expect(link).toEqual([{ hid: 'canonical', rel: 'canonical', href: `${clientReaderUrl}fox/` }])
  expect(contents).toMatchObject({
    'og:title': 'The fox',
    'og:url': `${clientReaderUrl}fox/`,
    description: shortenDescription(BuiltInConfiguration.description),
  })
  expect(await getBookPageHeadInfo(undefined, BuiltInConfiguration)).toEqual(getEmptyHeadInfo())
})

test('the texts of a list page are found by the slug in its address', async () => {
  const text = { promptWord: 'Science  Fiction', title: 'Far away', description: 'Tomorrow' }
  Object.values(SeoTexts).forEach((texts) => texts.push(text))
  const category = await getCategoryPageHeadInfo('science-fiction', clientReaderUrl)
  expect(category.meta[0]).toEqual({ hid: 'title', name: 'title', content: 'Far away' })
  expect(category.link[0]?.href).toBe(`${clientReaderUrl}category/science-fiction/`)
  expect((await getGenrePageHeadInfo('science-fiction')).title).toBe(text.promptWord)
  expect(await getGenrePageHeadInfo('poems')).toEqual(getEmptyHeadInfo())
  expect((await getAuthorPageHeadInfo('science-fiction')).meta).toEqual([])
})

test('the about record names the build', async () => {
  await DateUtils.loadLocale('de')
  expect(getAboutContext(BuiltInConfiguration, 'de')).toEqual({
    iconName: 'ico-logo-qor',
    version: '5.3.1',
    buildNumber: '16477',
    buildVersion: '5.3.1.16477',
    buildDate: 'Juli 31, 2025',
  })
})
