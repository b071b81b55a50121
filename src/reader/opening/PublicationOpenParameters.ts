import { AppConstants } from '@/core/constants/AppConstants'
import type { PublicationType } from '@/core/constants/publications/PublicationTypes'
import type { ParagraphRange } from '@/reader/publication/ParagraphRange'
import type { StoredHighlight, TextHighlight } from '@/reader/publication/TextHighlight'

/** Which publication the reader shows, and how it opens it. */
export interface PublicationOpenParameters {
  slug: string
  publicationId: string
  publicationType: PublicationType | ''
  materialId: string
  /** "para_<n>" or the text form of a locator; "" is the first content paragraph. */
  paraId: string
  /** What must be in view once the reader has positioned itself. */
  requiredLocator: string
  showMetaBlock?: boolean
  /** Plain data after a restart, until the next opening. */
  highlight: TextHighlight | StoredHighlight | null
  /** In px. */
  openOffset: number
  reload: boolean
  selection: unknown
  isOpenFromLink: boolean
  editMode: boolean
  paraRange: ParagraphRange | null
  previewMode: boolean
  searchNavigation: boolean
  renderedParaNum: number
  startRenderedParaCount: number
}

/** Missing and false values take their defaults. */
export const createOpenParameters = (
  given: Partial<PublicationOpenParameters> = {},
): PublicationOpenParameters => ({
  slug: given.slug ?? '',
  publicationId: given.publicationId ?? '',
  publicationType: given.publicationType ?? '',
  materialId: given.materialId ?? '',
  paraId: given.paraId || '',
  requiredLocator: given.requiredLocator || '',
  showMetaBlock: given.showMetaBlock ?? false,
  highlight: given.highlight || null,
  openOffset: given.openOffset || 0,
  reload: given.reload ?? false,
  selection: given.selection || null,
  isOpenFromLink: given.isOpenFromLink ?? false,
  editMode: given.editMode ?? false,
  paraRange: given.paraRange || null,
  previewMode: given.previewMode ?? false,
  searchNavigation: given.searchNavigation ?? false,
  renderedParaNum: given.renderedParaNum || AppConstants.RENDERED_PARA_NUM,
  startRenderedParaCount: given.startRenderedParaCount || AppConstants.START_RENDERED_PARA_COUNT,
})
