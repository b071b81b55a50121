import type { RouteLocationNormalized } from 'vue-router'
import { AppConstants } from '@/core/constants/AppConstants'
import type { PublicationType } from '@/core/constants/publications/PublicationTypes'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, AppStore, ReadStore } from '@/core/readerStore'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import { localize } from '@/i18n/LocalizationService'
import { loadOpeningPosition } from '@/reader/opening/loadOpeningPosition'
import { buildEmptyHighlight, buildHighlightFromRawData } from '@/reader/opening/OpenParameterModels'
import {
  createOpenParameters,
  type PublicationOpenParameters,
} from '@/reader/opening/PublicationOpenParameters'
import type { RawOpenParameters } from '@/reader/opening/RawOpenParameters'
import { TextHighlight } from '@/reader/publication/TextHighlight'

interface State {
  openParams: PublicationOpenParameters
  /** A new object makes the reader move to the position in `openParams` again, even if that has not changed. */
  placeRequest: object
  /** A new object makes the reader load the open publication again. */
  reloadRequest: object
}

type Store = ActionStore<State>
type Field = keyof PublicationOpenParameters

const SETTING: [group: string, key: string] = ['OpenParameters', 'PublicationOpenParameters']

const logger = getLogger('OpenParameterStore')

/** Returns the parameters of the last session, without those that must not apply again. */
function restoreParameters(): PublicationOpenParameters {
  const stored = UnifiedSettingService.getSetting(...SETTING)
  const isRecord = typeof stored === 'object' && stored !== null && !Array.isArray(stored)
  return createOpenParameters({
    ...(isRecord && stored),
    requiredLocator: '',
    selection: null,
    isOpenFromLink: false,
    editMode: false,
  })
}

const saveParameters = (parameters: Partial<PublicationOpenParameters>): void => {
  UnifiedSettingService.setSetting(...SETTING, parameters).catch((error) => {
    logger.warn(`The open parameters could not be saved: ${error}`)
  })
}

/** Creates a getter for one parameter. */
const createGetter =
  <K extends Field>(field: K) =>
  (state: State): PublicationOpenParameters[K] =>
    state.openParams[field]

/** Creates a mutation that sets one parameter and saves all of them. */
const createSetter =
  <K extends Field>(field: K) =>
  (state: State, value: PublicationOpenParameters[K]): void => {
    state.openParams[field] = value
    saveParameters(state.openParams)
  }

/**
 * Returns how many paragraphs are rendered by default. Phones have their own constants, at present with equal values.
 */
function getDefaultTextWindowSize(
  store: ReadStore,
): Pick<PublicationOpenParameters, 'renderedParaNum' | 'startRenderedParaCount'> {
  const isPhone = store.getters['ContextStore/isDevice'] || store.getters['ContextStore/isDeviceBrowser']
  return isPhone
    ? {
        renderedParaNum: AppConstants.DEVICE_RENDERED_PARA_NUM,
        startRenderedParaCount: AppConstants.DEVICE_START_RENDERED_PARA_COUNT,
      }
    : {
        renderedParaNum: AppConstants.RENDERED_PARA_NUM,
        startRenderedParaCount: AppConstants.START_RENDERED_PARA_COUNT,
      }
}

async function reportMissingPublication(
  store: Store,
  identifier: string,
  previewMode = false,
): Promise<void> {
  if (!previewMode) {
    const text = localize('Compilation.noBookFound.message')
    await store.dispatch('ManagePopupStore/openErrorToaster', { text })
  }
  logger.warn(`Didn't find publication by identifier: ${identifier}, return empty open parameters`)
}

/**
 * The publication that the reader shows, and how it was opened. `openParams` is changed, but never replaced, so callers
 * of `getPublicationOpenParameters` also see later changes.
 */
export const OpenParameterStore = {
  state: (): State => ({ openParams: restoreParameters(), placeRequest: {}, reloadRequest: {} }),
  getters: {
    getPlaceRequest: ({ placeRequest }: State): object => placeRequest,
    getReloadRequest: ({ reloadRequest }: State): object => reloadRequest,
    getPublicationOpenParameters: (state: State): PublicationOpenParameters => state.openParams,
    getPublicationId: createGetter('publicationId'),
    getSlug: createGetter('slug'),
    getPublicationType: createGetter('publicationType'),
    getParaId: createGetter('paraId'),
    getRequiredLocator: createGetter('requiredLocator'),
    getParagraphRange: createGetter('paraRange'),
    getOpenOffset: createGetter('openOffset'),
    getRenderedParagraphNumber: createGetter('renderedParaNum'),
    getStartRenderCount: createGetter('startRenderedParaCount'),
    getTextHighlight: createGetter('highlight'),
    isOpenFromLink: createGetter('isOpenFromLink'),
    getEditMode: createGetter('editMode'),
    isPreviewMode: createGetter('previewMode'),
    // These two getters do the same.
    isSearchNavigationOpen: createGetter('searchNavigation'),
    hasSearchNavigation: createGetter('searchNavigation'),
    /** Returns whether a route leads to the open publication. For a preview, the configuration contains its slug. */
    isSamePublication:
      ({ openParams }: State, store: ReadStore) =>
      (route: Pick<RouteLocationNormalized, 'params'>): boolean => {
        const identifiers = openParams.previewMode
          ? [store.getters['ContextStore/getPreviewConfig'].slug]
          : Object.values(route.params).flat()
        return identifiers.some((id) => id && [openParams.publicationId, openParams.slug].includes(id))
      },
  },
  mutations: {
    /** Sets and saves the parameters. The actions pass all of them, because the others would not be saved. */
    setOpenParameters(state: State, parameters: Partial<PublicationOpenParameters>): void {
      saveParameters(parameters)
      Object.assign(state.openParams, parameters)
    },
    /** Makes the reader move to the position in `openParams` again. */
    requestPlace(state: State): void {
      state.placeRequest = {}
    },
    /** Makes the reader load the open publication again. */
    requestReload(state: State): void {
      state.reloadRequest = {}
    },
    changePublicationId: createSetter('publicationId'),
    changeSlug: createSetter('slug'),
    changeParaId: createSetter('paraId'),
    changeRequiredLocator: createSetter('requiredLocator'),
    changeIsOpenFromLink: createSetter('isOpenFromLink'),
    changeShowMetaBlock: createSetter('showMetaBlock'),
    changeEditMode: createSetter('editMode'),
    clearHighlight({ openParams }: State): void {
      if (!(openParams.highlight instanceof TextHighlight)) return
      openParams.highlight.clearHighlight()
      saveParameters(openParams)
    },
  },
  actions: {
    /**
     * Sets the parameters for opening a publication. A request without an id or slug is for the open publication.
     * Returns undefined, and keeps the old parameters, if the catalogue does not contain the publication or
     * `isStillWanted` returns false.
     */
    async buildOpenParameters(
      store: Store,
      request: RawOpenParameters,
    ): Promise<PublicationOpenParameters | undefined> {
      logger.info('Start build open parameters')
      const { openParams } = store.state
      const identifier = request.slug || request.publicationId || openParams.publicationId
      const publication = store.getters['LibraryStore/getPublicationBySlugWithFallbackById'](identifier)
      if (!publication) {
        await reportMissingPublication(store, identifier, request.previewMode)
        return undefined
      }
      const { id, type } = publication
      // From here on, the getters of `PublicationStore` return data of this type of publication.
      await store.dispatch('PublicationStore/setStoreNameByPubType', type)

      // Without a new paragraph range or highlight, the old one stays, because the request may only move to another
      // position. Before the reader opens another publication, `destroyOpenParams` removes both.
      const paraRange = request.paraRange || openParams.paraRange
      let position = {
        paraId: request.paragraphId || paraRange?.start || '',
        requiredLocator: request.requiredLocator || '',
      }
      // A compilation without a requested paragraph opens at its start.
      const opensAtLastPosition = !position.paraId && !store.getters['PublicationStore/isCompilationOpen']
      if (opensAtLastPosition) {
        position = await loadOpeningPosition(store, id, type, position)
        if (request.isStillWanted?.() === false) return undefined
      }
      const highlight = request.highlight
        ? buildHighlightFromRawData(request.highlight)
        : openParams.highlight || buildEmptyHighlight()
      store.commit('PublicationStore/setIsViewModeToScrollConstants', request.previewMode ?? false)
      const defaultSizes = getDefaultTextWindowSize(store)
      const parameters = createOpenParameters({
        ...request,
        ...position,
        slug: publication.slug || id,
        publicationId: id,
        publicationType: type as PublicationType,
        highlight,
        paraRange,
        renderedParaNum: request.renderedParaNum || defaultSizes.renderedParaNum,
        startRenderedParaCount: request.startRenderedParaCount || defaultSizes.startRenderedParaCount,
      })
      store.commit('OpenParameterStore/setOpenParameters', parameters)
      logger.info(`current open parameters ${JSON.stringify(parameters, null, 2)}`)
      return parameters
    },
    /** Sets all parameters to their default values, so that no publication is open. */
    async destroyOpenParams(store: Store): Promise<void> {
      store.commit('OpenParameterStore/setOpenParameters', createOpenParameters())
    },

    // These actions only call the mutations with the same names.
    async changeSlug(store: Store, slug: string): Promise<void> {
      store.commit('OpenParameterStore/changeSlug', slug)
    },
    async changeParaId(store: Store, paraId: string): Promise<void> {
      store.commit('OpenParameterStore/changeParaId', paraId)
    },
    async changeEditMode(store: Store, editMode: boolean): Promise<void> {
      store.commit('OpenParameterStore/changeEditMode', editMode)
    },
    async clearHighlight(store: Store): Promise<void> {
      store.commit('OpenParameterStore/clearHighlight')
    },
  },

  onReaderReset: (store: AppStore): Promise<void> => store.dispatch('OpenParameterStore/destroyOpenParams'),
}

declare module '@/core/store' {
  interface LateStoreModules {
    OpenParameterStore: typeof OpenParameterStore
  }
}
