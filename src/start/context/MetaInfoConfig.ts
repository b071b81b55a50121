import { AssetsManager, type CoverMap } from '@/assets/AssetsManager'
import type { Configuration } from '@/core/configuration/BuiltInConfiguration'
import type { Brand } from '@/core/constants/application/Brands'
import { AssetSources } from '@/core/constants/files/AssetSources'
import { CoverSizes } from '@/core/constants/files/CoverSizes'
import { getLogger } from '@/core/logging/Logger'
import { Base62 } from '@/core/utilities/Base62'
import { formatDate } from '@/core/utilities/formatDate'
import { pathJoin } from '@/core/utilities/pathJoin'
import type { SeoText } from '@/landing/SeoTexts'

export interface MetaTag {
  hid: string
  name?: string
  property?: string
  content: string
}

export interface HeadLink {
  hid: string
  rel: 'canonical'
  href: string
}

/** What search engines and link previews read about a page. */
export interface PageHeadInfo {
  meta: MetaTag[]
  link: HeadLink[]
  title: string
}

export interface BookPageMeta {
  id?: string
  fileName: string
  slug?: string
  name?: string
  title?: string
  author?: string
  cover?: CoverMap
  description?: string
  shortDescription?: string
}

/** Sent to the server as it is, so the names of its fields are fixed. */
export interface AboutContext {
  iconName: `ico-logo-${Brand}`
  version: string
  buildNumber: string
  buildVersion: string
  buildDate: string
}

const DESCRIPTION_LIMIT = 155

const logger = getLogger('MetaInfoConfig')

const named = (name: string, content: string): MetaTag => ({ hid: name, name, content })
const property = (name: string, content: string): MetaTag => ({ hid: name, property: name, content })

export const getEmptyHeadInfo = (): PageHeadInfo => ({ meta: [], link: [], title: '' })

function getPageAddress(base: string, path: string): string {
  const url = new URL(base)
  url.pathname = pathJoin([url.pathname, path])
  return `${url.href}/`
}

export const getCanonicalLink = (base: string, path: string): HeadLink => ({
  hid: 'canonical',
  rel: 'canonical',
  href: getPageAddress(base, path),
})

/** At most 155 characters: the whole text, its first sentence, or as many whole words as fit. */
export function shortenDescription(text: string): string {
  if (text.length <= DESCRIPTION_LIMIT) return text
  const [sentence = ''] = text.split('.')
  if (sentence.length <= DESCRIPTION_LIMIT) return `${sentence}.`
  const start = text.slice(0, DESCRIPTION_LIMIT)
  return start.includes(' ') ? start.slice(0, start.lastIndexOf(' ')) : start
}

/** No page fails for want of its head: without input, or after a failure, the head is empty. */
async function buildHeadInfo<T>(
  page: string,
  input: T | undefined,
  build: (input: T) => PageHeadInfo | Promise<PageHeadInfo>,
): Promise<PageHeadInfo> {
  try {
    if (input) return await build(input)
    logger.warn(`No ${page === 'book' ? 'meta' : `${page} name`} provided in ${page} page head info`)
  } catch (error) {
    logger.warn(`Get ${page} page meta info ended with ${error}`)
  }
  return getEmptyHeadInfo()
}

export const getBookPageHeadInfo = (
  bookMeta: BookPageMeta | undefined,
  { clientReaderUrl, description: productDescription }: Configuration,
): Promise<PageHeadInfo> =>
  buildHeadInfo('book', bookMeta, async (meta) => {
    const { fileName, slug, cover, name, title, author = '' } = meta
    const image = await AssetsManager.buildBookCoverPath(
      fileName,
      cover,
      CoverSizes.XLARGE,
      AssetSources.REMOTE,
      { fileFormat: '.png' },
    )
    const link = getCanonicalLink(clientReaderUrl, slug || fileName)
    const description = shortenDescription(meta.shortDescription || meta.description || productDescription)
    const bookTitle = name || title || ''
    const authorAndName = [author, bookTitle].filter(Boolean).join(', ')
    return {
      meta: [
        named('description', description),
        named('author', author),
        named('title', bookTitle),
        property('og:type', 'book'),
        property('og:title', authorAndName),
        property('og:description', description),
        property('og:image', image),
        property('og:image:width', '200'),
        property('og:image:height', '263'),
        property('og:url', link.href),
        property('twitter:title', authorAndName),
        property('twitter:description', description),
        property('twitter:image', image),
        property('twitter:url', link.href),
      ],
      link: [link],
      title: bookTitle,
    }
  })

const getTextTags = ({ title, description }: SeoText): MetaTag[] => [
  named('title', title),
  named('description', description),
  ...['og', 'twitter'].flatMap((reader) => [
    property(`${reader}:title`, title),
    property(`${reader}:description`, description),
  ]),
]

const toSlug = (words: string): string => words.toLowerCase().replace(/\s+/g, '-')

async function getListPageHeadInfo(
  kind: 'category' | 'genre' | 'author',
  isWanted: (promptWord: string) => boolean,
): Promise<PageHeadInfo> {
  // Large, and of use to few pages.
  const { SeoTexts } = await import('@/landing/SeoTexts')
  const text = SeoTexts[kind].find(({ promptWord }) => isWanted(promptWord))
  return text ? { meta: getTextTags(text), link: [], title: text.promptWord } : getEmptyHeadInfo()
}

export const getCategoryPageHeadInfo = (
  categorySlug: string | undefined,
  clientReaderUrl: string,
): Promise<PageHeadInfo> =>
  buildHeadInfo('category', categorySlug, async (slug) => ({
    ...(await getListPageHeadInfo('category', (promptWord) => toSlug(promptWord) === slug)),
    link: [getCanonicalLink(`${clientReaderUrl}/category`, slug)],
    title: slug,
  }))

export const getGenrePageHeadInfo = (genreSlug: string | undefined): Promise<PageHeadInfo> =>
  buildHeadInfo('genre', genreSlug, (slug) =>
    getListPageHeadInfo('genre', (promptWord) => toSlug(promptWord) === slug),
  )

/** @param name as the catalogue writes it; without one the address has to be made from it */
export const getAuthorPageHeadInfo = (authorSlug: string | undefined, name?: string): Promise<PageHeadInfo> =>
  buildHeadInfo('author', authorSlug, async (slug) => {
    const head = await getListPageHeadInfo('author', (promptWord) =>
      name ? promptWord === name : Base62.stringToBase62(promptWord) === slug,
    )
    return { ...head, title: head.title || name || '' }
  })

export const getAboutContext = (
  { brand, version, build_number, build_date }: Configuration,
  language: string,
): AboutContext => ({
  iconName: `ico-logo-${brand}`,
  version,
  buildNumber: build_number,
  buildVersion: `${version}.${build_number}`,
  buildDate: formatDate(build_date, 'MMMM D, YYYY', language),
})
