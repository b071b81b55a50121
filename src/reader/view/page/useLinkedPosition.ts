import { useAppStore } from '@/core/readerStore'
import { localize } from '@/i18n/LocalizationService'
import { PublicationLogicService } from '@/reader/following/PublicationLogicService'
import type { RawOpenParameters } from '@/reader/opening/RawOpenParameters'

type ApplyLinkOrComplete = (link: RawOpenParameters, options?: { isFirst?: boolean }) => Promise<void>

/**
 * Returns a function that applies the parameters of a link. If the text does not have to move for that, the function
 * completes the opening. `link` is empty if there is no link, or if it has already been applied.
 *
 * The text moves if the link contains a paragraph, or if the last reading position was loaded too late. Without a
 * paragraph, `changeOpenParameters` opens that position. When the text is stable there, the reader's page calls the
 * function again, with an empty `link`, and that call completes the opening.
 *
 * `request` contains the parameters with which the publication was opened.
 */
export function useLinkedPosition(request: RawOpenParameters): ApplyLinkOrComplete {
  const store = useAppStore()
  const { getters } = store
  const getPublicationId = (): string => getters['OpenParameterStore/getPublicationId']

  /**
   * Whether the book was opened at its beginning, because the user's last reading position was not loaded in time. It
   * must then be opened again at that position, unless the user has already scrolled beyond the book header.
   */
  async function shouldOpenLastPosition(): Promise<boolean> {
    if (getters['OpenParameterStore/getParaId']) return false
    const position = await store.dispatch('ProgressStore/loadPreviousReadingPosition', {
      publicationId: getPublicationId(),
      publicationType: getters['OpenParameterStore/getPublicationType'],
    })
    return Boolean(position?.openLocator) && getters['ContextStore/getIsMetaBlockInViewport']
  }

  /**
   * Turns on the edit mode if the compilation was opened for editing. Deletes this parameter, because the text becomes
   * stable again after each change, which must not turn on the edit mode again.
   */
  function startEditingIfRequested(): void {
    if (!getters['OpenParameterStore/getEditMode']) return
    store.commit('OpenParameterStore/changeEditMode', false)
    if (!getters['UserStore/isGuestUser']) store.commit('CompilationsStore/setIsEditMode', true)
  }

  /** Opens the publication again with other parameters. If they contain a new position, the text moves there. */
  function changeOpenParameters(parameters: RawOpenParameters): Promise<unknown> {
    // The text scrolls to a link's paragraph when this flag changes. It is reset here, because the user may follow the
    // same link twice.
    store.commit('OpenParameterStore/changeIsOpenFromLink', false)
    // The request still contains the edit mode that `startEditingIfRequested` has deleted.
    const editMode = getters['OpenParameterStore/getEditMode']
    return store.dispatch('OpenParameterStore/buildOpenParameters', { ...request, editMode, ...parameters })
  }

  /** Does what had to wait until the text is at its final position. */
  function completeOpening(): void {
    // From now on, `ReadingArea` follows the text.
    store.commit('PublicationStore/setIsApplyAllParams', true)
    void PublicationLogicService.openPlayPopup(store, localize)
    startEditingIfRequested()
  }

  return async (link, { isFirst = false } = {}) => {
    const publicationId = getPublicationId()
    const isStillWanted = (): boolean => getPublicationId() === publicationId
    const mustMoveText = Boolean(link.paragraphId) || (isFirst && (await shouldOpenLastPosition()))
    // The user has opened another publication, whose position must not change.
    if (!isStillWanted()) return
    if (mustMoveText || Object.keys(link).length) await changeOpenParameters({ ...link, isStillWanted })
    if (!mustMoveText && isStillWanted()) completeOpening()
  }
}
