import { AppConstants } from '@/core/constants/AppConstants'
import type { PublicationType } from '@/core/constants/publications/PublicationTypes'
import type { ParagraphRange } from '@/reader/publication/ParagraphRange'
import type { StoredHighlight, TextHighlight } from '@/reader/publication/TextHighlight'

/** The publication that the reader shows, and how it was opened. */
export interface PublicationOpenParameters {
  slug: string
  publicationId: string
  publicationType: PublicationType | ''
  /** The position to open, such as "para_12" or "12.7". "" is the first paragraph with text. */
  paraId: string
  /** The locator of a word that must be visible when the publication has opened. */
  requiredLocator: string
  /** A `StoredHighlight` after the application has started, until a publication is opened. */
  highlight: TextHighlight | StoredHighlight | null
  /** How far the page is scrolled beyond the start of the paragraph, in px. A negative value shows text before it. */
  openOffset: number
  isOpenFromLink: boolean
  /** Whether a compilation is opened for editing. */
  editMode: boolean
  /** The paragraphs that a preview shows. Null for a whole book. */
  paraRange: ParagraphRange | null
  previewMode: boolean
  /** Whether the publication was opened at a search result. */
  searchNavigation: boolean
  /** How many paragraphs are rendered at the same time. */
  renderedParaNum: number
  /**
   * Despite its name, a threshold: more paragraphs are rendered when fewer than this are left above or below the
   * visible ones.
   */
  startRenderedParaCount: number

  // The following parameters are stored, but have no effect.
  materialId: string
  showMetaBlock?: boolean
  reload: boolean
  selection: unknown
}

/** Adds the default values of missing parameters. The numbers of paragraphs also count as missing if they are 0. */
export const createOpenParameters = (
  values: Partial<PublicationOpenParameters> = {},
): PublicationOpenParameters => ({
  slug: values.slug || '',
  publicationId: values.publicationId || '',
  publicationType: values.publicationType || '',
  paraId: values.paraId || '',
  requiredLocator: values.requiredLocator || '',
  highlight: values.highlight || null,
  openOffset: values.openOffset || 0,
  isOpenFromLink: values.isOpenFromLink || false,
  editMode: values.editMode || false,
  paraRange: values.paraRange || null,
  previewMode: values.previewMode || false,
  searchNavigation: values.searchNavigation || false,
  renderedParaNum: values.renderedParaNum || AppConstants.RENDERED_PARA_NUM,
  startRenderedParaCount: values.startRenderedParaCount || AppConstants.START_RENDERED_PARA_COUNT,
  materialId: values.materialId || '',
  showMetaBlock: values.showMetaBlock || false,
  reload: values.reload || false,
  selection: values.selection || null,
})
