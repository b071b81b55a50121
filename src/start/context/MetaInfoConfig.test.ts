import { expect, test, vi } from 'vitest'
import { AssetsManager } from '@/assets/AssetsManager'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { Base62 } from '@/core/utilities/Base62'
import {
  getAuthorPageHeadInfo,
  getBookPageHeadInfo,
  getCategoryPageHeadInfo,
  getEmptyHeadInfo,
  getGenrePageHeadInfo,
  shortenDescription,
} from '@/start/context/MetaInfoConfig'

const { clientReaderUrl } = BuiltInConfiguration

test.each([
  ['not shortened if it has 155 characters', 'a. '.repeat(51) + 'bc', 'a. '.repeat(51) + 'bc'],
  [
    'shortened to its first sentence',
    `${'word '.repeat(8)}end. ${'b'.repeat(155)}`,
    `${'word '.repeat(8)}end.`,
  ],
  ['shortened to as many whole words as fit', 'word '.repeat(60), 'word '.repeat(31).trim()],
  ['cut after 155 characters if it is a single word', 'a'.repeat(300), 'a'.repeat(155)],
])('the description of a page for search engines is %s', (_title, text, expected) => {
  expect(shortenDescription(text)).toBe(expected)
})

test('the head of a book page contains default values for what the book lacks', async () => {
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

test('the head of a category page contains a title, a description and a URL, but for an Arabic category only the URL', async () => {
  const { meta, link } = await getCategoryPageHeadInfo('short-stories', clientReaderUrl)
  expect(meta.map(({ hid }) => hid)).toEqual([
    'title',
    'description',
    'og:title',
    'og:description',
    'twitter:title',
    'twitter:description',
  ])
  expect(link[0]?.href).toBe(`${clientReaderUrl}category/short-stories/`)
  const arabic = await getCategoryPageHeadInfo('short-stories_ar', clientReaderUrl)
  expect(arabic).toMatchObject({ meta: [], link: [{ href: `${clientReaderUrl}category/short-stories_ar/` }] })
})

test.each([
  ['a genre', () => getGenrePageHeadInfo('sea-stories'), 'Sea Stories', 6],
  ['an unknown genre', () => getGenrePageHeadInfo('sea'), '', 0],
  [
    'an author whose name is in the catalogue',
    () => getAuthorPageHeadInfo('linnet-arkwell', 'Linnet Arkwell'),
    'Linnet Arkwell',
    6,
  ],
  [
    'an author whose slug contains the name',
    () => getAuthorPageHeadInfo(Base62.stringToBase62('Ruth Ambry')),
    'Ruth Ambry',
    6,
  ],
  [
    'an author without texts for search engines',
    () => getAuthorPageHeadInfo('ann-other', 'Ann Other'),
    'Ann Other',
    0,
  ],
])('the head of the page for %s has the right title and tags', async (_title, getHead, title, tagCount) => {
  const head = await getHead()
  expect([head.title, head.meta.length]).toEqual([title, tagCount])
})
