import { AssetsManager, type CoverMap } from '@/assets/AssetsManager'
import type { Configuration } from '@/core/configuration/BuiltInConfiguration'
import { AssetSources } from '@/core/constants/files/AssetSources'
import { CoverSizes } from '@/core/constants/files/CoverSizes'
import { getLogger } from '@/core/logging/Logger'
import { Base62 } from '@/core/utilities/Base62'
import { pathJoin } from '@/core/utilities/pathJoin'
import type { SeoText } from '@/landing/SeoTexts'

export interface MetaTag {
  /** Identifies the tag, so that a page can replace it. */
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

const MAX_DESCRIPTION_LENGTH = 155

const logger = getLogger('MetaInfoConfig')

const createNameTag = (name: string, content: string): MetaTag => ({ hid: name, name, content })
const createPropertyTag = (name: string, content: string): MetaTag => ({ hid: name, property: name, content })

export const getEmptyHeadInfo = (): PageHeadInfo => ({ meta: [], link: [], title: '' })

function getPageUrl(base: string, path: string): string {
  const url = new URL(base)
  url.pathname = pathJoin([url.pathname, path])
  return `${url.href}/`
}

export const getCanonicalLink = (base: string, path: string): HeadLink => ({
  hid: 'canonical',
  rel: 'canonical',
  href: getPageUrl(base, path),
})

/** Returns at most 155 characters: the whole text, its first sentence, or as many whole words as fit. */
export function shortenDescription(text: string): string {
  if (text.length <= MAX_DESCRIPTION_LENGTH) return text
  const [sentence = ''] = text.split('.')
  if (sentence.length <= MAX_DESCRIPTION_LENGTH) return `${sentence}.`
  const start = text.slice(0, MAX_DESCRIPTION_LENGTH)
  return start.includes(' ') ? start.slice(0, start.lastIndexOf(' ')) : start
}

/** Returns an empty head if there is no input, or if building the head fails, so that the page opens anyway. */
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
        createNameTag('description', description),
        createNameTag('author', author),
        createNameTag('title', bookTitle),
        createPropertyTag('og:type', 'book'),
        createPropertyTag('og:title', authorAndName),
        createPropertyTag('og:description', description),
        createPropertyTag('og:image', image),
        createPropertyTag('og:image:width', '200'),
        createPropertyTag('og:image:height', '263'),
        createPropertyTag('og:url', link.href),
        createPropertyTag('twitter:title', authorAndName),
        createPropertyTag('twitter:description', description),
        createPropertyTag('twitter:image', image),
        createPropertyTag('twitter:url', link.href),
      ],
      link: [link],
      title: bookTitle,
    }
  })

const getTextTags = ({ title, description }: SeoText): MetaTag[] => [
  createNameTag('title', title),
  createNameTag('description', description),
  ...['og', 'twitter'].flatMap((prefix) => [
    createPropertyTag(`${prefix}:title`, title),
    createPropertyTag(`${prefix}:description`, description),
  ]),
]

const toSlug = (words: string): string => words.toLowerCase().replace(/\s+/g, '-')

/** Returns the texts for search engines for a page that lists the books of a category, genre or author. */
async function getListPageHeadInfo(
  kind: 'category' | 'genre' | 'author',
  isMatch: (promptWord: string) => boolean,
): Promise<PageHeadInfo> {
  // Imported only when needed, because it is large.
  const { SeoTexts } = await import('@/landing/SeoTexts')
  const text = SeoTexts[kind].find(({ promptWord }) => isMatch(promptWord))
  return text ? { meta: getTextTags(text), link: [], title: text.promptWord } : getEmptyHeadInfo()
}

export const getCategoryPageHeadInfo = (
  categorySlug: string | undefined,
  clientReaderUrl: string,
): Promise<PageHeadInfo> =>
  buildHeadInfo('category', categorySlug, async (slug) => ({
    ...(await getListPageHeadInfo('category', (promptWord) => toSlug(promptWord) === slug)),
    link: [getCanonicalLink(`${clientReaderUrl}/category`, slug)],
    // Not displayed: the page creates its title from the name of the category.
    title: slug,
  }))

export const getGenrePageHeadInfo = (genreSlug: string | undefined): Promise<PageHeadInfo> =>
  buildHeadInfo('genre', genreSlug, (slug) =>
    getListPageHeadInfo('genre', (promptWord) => toSlug(promptWord) === slug),
  )

/** @param name the author's name in the catalogue. Without it, the slug must be the name in base 62. */
export const getAuthorPageHeadInfo = (authorSlug: string | undefined, name?: string): Promise<PageHeadInfo> =>
  buildHeadInfo('author', authorSlug, async (slug) => {
    const head = await getListPageHeadInfo('author', (promptWord) =>
      name ? promptWord === name : Base62.stringToBase62(promptWord) === slug,
    )
    return { ...head, title: head.title || name || '' }
  })
