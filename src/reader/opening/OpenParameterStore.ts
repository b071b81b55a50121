import type { RouteLocationNormalized } from 'vue-router'
import { AppConstants } from '@/core/constants/AppConstants'
import type { PublicationType } from '@/core/constants/publications/PublicationTypes'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, AppStore, ReadStore } from '@/core/readerStore'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import { localize } from '@/i18n/LocalizationService'
import { loadOpeningPosition, type OpeningPosition } from '@/reader/opening/loadOpeningPosition'
import {
  buildEmptyHighlight,
  buildHighlightFromRawData,
  type RawHighlight,
} from '@/reader/opening/OpenParameterModels'
import {
  createOpenParameters,
  type PublicationOpenParameters,
} from '@/reader/opening/PublicationOpenParameters'
import type { ParagraphRange } from '@/reader/publication/ParagraphRange'
import { type StoredHighlight, TextHighlight } from '@/reader/publication/TextHighlight'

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
  /** The position to open, such as "para_12" or "12.7". */
  paragraphId?: string
  paraRange?: ParagraphRange | null
  highlight?: RawHighlight | null
  /** Called when the reading position has loaded. If it returns false, the parameters are not set. */
  isStillWanted?: () => boolean
}

interface State {
  openParams: PublicationOpenParameters
  /** A new object makes the reader move to the open position again, even if that has not changed. */
  placeRequest: object
  /** A new object makes the reader load the open publication again. */
  reloadRequest: object
}

type Store = ActionStore<State>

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

type Field = keyof PublicationOpenParameters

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

/** Returns the default size of the text window, which is smaller on phones. */
function getTextWindowSizes(
  store: ReadStore,
): Pick<PublicationOpenParameters, 'renderedParaNum' | 'startRenderedParaCount'> {
  const isDevice = store.getters['ContextStore/isDevice'] || store.getters['ContextStore/isDeviceBrowser']
  const { DEVICE_RENDERED_PARA_NUM, DEVICE_START_RENDERED_PARA_COUNT } = AppConstants
  const { RENDERED_PARA_NUM, START_RENDERED_PARA_COUNT } = AppConstants
  return {
    renderedParaNum: isDevice ? DEVICE_RENDERED_PARA_NUM : RENDERED_PARA_NUM,
    startRenderedParaCount: isDevice ? DEVICE_START_RENDERED_PARA_COUNT : START_RENDERED_PARA_COUNT,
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

/** The publication that the reader shows, and how it was opened. `openParams` is changed, but never replaced. */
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
    getTextHighlight: (state: State): TextHighlight | StoredHighlight | null => state.openParams.highlight,
    isOpenFromLink: createGetter('isOpenFromLink'),
    getEditMode: createGetter('editMode'),
    isPreviewMode: createGetter('previewMode'),
    isSearchNavigationOpen: createGetter('searchNavigation'),
    hasSearchNavigation: createGetter('searchNavigation'),
    /** Returns whether a route leads to the open publication. A preview compares the configured slug, not the route. */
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
    setOpenParameters(state: State, parameters: Partial<PublicationOpenParameters>): void {
      saveParameters(parameters)
      Object.assign(state.openParams, parameters)
    },
    /** Makes the reader move to the open position again. */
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
     * Sets the parameters for opening a publication. Returns undefined, and keeps the old ones, if the catalogue does
     * not contain it or `isStillWanted` returns false.
     */
    async buildOpenParameters(
      store: Store,
      raw: RawOpenParameters,
    ): Promise<PublicationOpenParameters | undefined> {
      logger.info('Start build open parameters')
      const { openParams } = store.state
      const identifier = raw.slug || raw.publicationId || openParams.publicationId
      const publication = store.getters['LibraryStore/getPublicationBySlugWithFallbackById'](identifier)
      if (!publication) {
        await reportMissingPublication(store, identifier, raw.previewMode)
        return undefined
      }
      const { id, type } = publication
      await store.dispatch('PublicationStore/setStoreNameByPubType', type)

      const paraRange = raw.paraRange || openParams.paraRange
      let position: OpeningPosition = {
        paraId: raw.paragraphId || paraRange?.start || '',
        requiredLocator: raw.requiredLocator || '',
      }
      if (!position.paraId && !store.getters['PublicationStore/isCompilationOpen']) {
        position = await loadOpeningPosition(store, id, type, position)
        if (raw.isStillWanted?.() === false) return undefined
      }
      const highlight = raw.highlight
        ? buildHighlightFromRawData(raw.highlight)
        : openParams.highlight || buildEmptyHighlight()
      store.commit('PublicationStore/setIsViewModeToScrollConstants', raw.previewMode ?? false)
      const sizes = getTextWindowSizes(store)
      const parameters = createOpenParameters({
        ...raw,
        ...position,
        slug: publication.slug || id,
        publicationId: id,
        publicationType: type as PublicationType,
        materialId: '',
        highlight,
        paraRange,
        renderedParaNum: raw.renderedParaNum || sizes.renderedParaNum,
        startRenderedParaCount: raw.startRenderedParaCount || sizes.startRenderedParaCount,
      })
      store.commit('OpenParameterStore/setOpenParameters', parameters)
      logger.info(`current open parameters ${JSON.stringify(parameters, null, 2)}`)
      return parameters
    },
    async destroyOpenParams(store: Store): Promise<void> {
      store.commit('OpenParameterStore/setOpenParameters', createOpenParameters())
    },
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
