import type { RawHighlight } from '@/reader/opening/OpenParameterModels'
import type { PublicationOpenParameters } from '@/reader/opening/PublicationOpenParameters'
import type { ParagraphRange } from '@/reader/publication/ParagraphRange'

/** The parameters that a caller can set. `buildOpenParameters` adds the others. */
export interface RawOpenParameters extends Partial<
  Pick<
    PublicationOpenParameters,
    | 'slug'
    | 'publicationId'
    | 'requiredLocator'
    | 'openOffset'
    | 'isOpenFromLink'
    | 'editMode'
    | 'previewMode'
    | 'searchNavigation'
    | 'renderedParaNum'
    | 'startRenderedParaCount'
    | 'showMetaBlock'
    | 'reload'
    | 'selection'
  >
> {
  /** The position to open, such as "para_12" or "12.7". `PublicationOpenParameters` contains it as `paraId`. */
  paragraphId?: string
  paraRange?: ParagraphRange | null
  highlight?: RawHighlight | null
  /** Called when the reading position has loaded. If it returns false, the parameters are not set. */
  isStillWanted?: () => boolean
}
