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

/** What the callers know when they open a publication. */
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
  /** "para_<n>" or the text form of a locator. */
  paragraphId?: string
  paraRange?: ParagraphRange | null
  highlight?: RawHighlight | null
  /** Asked after the place was looked up: whoever no longer wants it leaves the store to others. */
  isStillWanted?: () => boolean
}

interface State {
  openParams: PublicationOpenParameters
  /** New marks ask for the open place, or the whole publication, though both are the same as before. */
  placeRequest: object
  reloadRequest: object
}

type Store = ActionStore<State>

const SETTING: [group: string, key: string] = ['OpenParameters', 'PublicationOpenParameters']

const logger = getLogger('OpenParameterStore')

/** Takes back what was shown last; what belonged to that one opening is left out. */
function restore(): PublicationOpenParameters {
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

const save = (parameters: Partial<PublicationOpenParameters>): void => {
  UnifiedSettingService.setSetting(...SETTING, parameters).catch((error) => {
    logger.warn(`Open parameters are not kept: ${error}`)
  })
}

type Field = keyof PublicationOpenParameters

const read =
  <K extends Field>(field: K) =>
  (state: State): PublicationOpenParameters[K] =>
    state.openParams[field]

const change =
  <K extends Field>(field: K) =>
  (state: State, value: PublicationOpenParameters[K]): void => {
    state.openParams[field] = value
    save(state.openParams)
  }

function getWindowSizes(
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

/** Which publication the reader shows and how it opened it; one record that is never exchanged. */
export const OpenParameterStore = {
  state: (): State => ({ openParams: restore(), placeRequest: {}, reloadRequest: {} }),
  getters: {
    getPlaceRequest: ({ placeRequest }: State): object => placeRequest,
    getReloadRequest: ({ reloadRequest }: State): object => reloadRequest,
    getPublicationOpenParameters: (state: State): PublicationOpenParameters => state.openParams,
    getPublicationId: read('publicationId'),
    getSlug: read('slug'),
    getPublicationType: read('publicationType'),
    getParaId: read('paraId'),
    getRequiredLocator: read('requiredLocator'),
    getParagraphRange: read('paraRange'),
    getOpenOffset: read('openOffset'),
    getRenderedParagraphNumber: read('renderedParaNum'),
    getStartRenderCount: read('startRenderedParaCount'),
    getTextHighlight: (state: State): TextHighlight | StoredHighlight | null => state.openParams.highlight,
    isOpenFromLink: read('isOpenFromLink'),
    getEditMode: read('editMode'),
    isPreviewMode: read('previewMode'),
    isSearchNavigationOpen: read('searchNavigation'),
    hasSearchNavigation: read('searchNavigation'),
    isSamePublication:
      ({ openParams }: State, store: ReadStore) =>
      (route: Pick<RouteLocationNormalized, 'params'>): boolean => {
        const shown = openParams.previewMode
          ? [store.getters['ContextStore/getPreviewConfig'].slug]
          : Object.values(route.params).flat()
        return shown.some((name) => name && [openParams.publicationId, openParams.slug].includes(name))
      },
  },
  mutations: {
    setOpenParameters(state: State, parameters: Partial<PublicationOpenParameters>): void {
      save(parameters)
      Object.assign(state.openParams, parameters)
    },
    requestPlace(state: State): void {
      state.placeRequest = {}
    },
    requestReload(state: State): void {
      state.reloadRequest = {}
    },
    changePublicationId: change('publicationId'),
    changeSlug: change('slug'),
    changeParaId: change('paraId'),
    changeRequiredLocator: change('requiredLocator'),
    changeIsOpenFromLink: change('isOpenFromLink'),
    changeShowMetaBlock: change('showMetaBlock'),
    changeEditMode: change('editMode'),
    clearHighlight({ openParams }: State): void {
      if (!(openParams.highlight instanceof TextHighlight)) return
      openParams.highlight.clearHighlight()
      save(openParams)
    },
  },
  actions: {
    /** Gives nothing when the catalogue does not know the publication; then all stays as it was. */
    async buildOpenParameters(
      store: Store,
      raw: RawOpenParameters,
    ): Promise<PublicationOpenParameters | undefined> {
      logger.info('Start build open parameters')
      const { openParams } = store.state
      const identifier = raw.slug || raw.publicationId || openParams.publicationId
      const publication = store.getters['LibraryStore/getPublicationBySlugWithFallbackById'](identifier)
      if (!publication) {
        if (!raw.previewMode) {
          const text = localize('Compilation.noBookFound.message')
          await store.dispatch('ManagePopupStore/openErrorToaster', { text })
        }
        logger.warn(`Didn't find publication by identifier: ${identifier}, return empty open parameters`)
        return undefined
      }
      const { id, type } = publication
      await store.dispatch('PublicationStore/setStoreNameByPubType', type)

      const paraRange = raw.paraRange || openParams.paraRange
      let place: OpeningPosition = {
        paraId: raw.paragraphId || paraRange?.start || '',
        requiredLocator: raw.requiredLocator || '',
      }
      if (!place.paraId && !store.getters['PublicationStore/isCompilationOpen']) {
        place = await loadOpeningPosition(store, id, type, place)
        if (raw.isStillWanted?.() === false) return undefined
      }
      const highlight = raw.highlight
        ? buildHighlightFromRawData(raw.highlight)
        : openParams.highlight || buildEmptyHighlight()
      store.commit('PublicationStore/setIsViewModeToScrollConstants', raw.previewMode ?? false)
      const sizes = getWindowSizes(store)
      const parameters = createOpenParameters({
        ...raw,
        ...place,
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
