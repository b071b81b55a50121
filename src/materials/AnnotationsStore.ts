import { isEqual } from 'es-toolkit'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, AppStore } from '@/core/readerStore'
import { mergeMaterials } from '@/data/documents/mergeMaterials'
import type { StoredMaterial } from '@/data/documents/UserDocuments'
import type { HttpResponse } from '@/data/fetchResponse'
import type { MaterialsRequest } from '@/data/MaterialsRequest'
import { annotationGetters } from '@/materials/annotations/annotationGetters'
import { annotationMutations } from '@/materials/annotations/annotationMutations'
import {
  type ActiveChips,
  type AnnotationsState,
  createAnnotationsState,
  type NoteEditorData,
} from '@/materials/annotations/AnnotationsState'
import { parseStoredAnnotations } from '@/materials/annotations/parseStoredAnnotations'
import { type AnnotationValues, buildAnnotation } from '@/materials/annotations/buildAnnotation'
import { Annotation } from '@/materials/marks/Annotation'
import { MaterialHighlighter, StyleNamespaces } from '@/materials/marks/MaterialHighlighter'
import type { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'
import { createBlockFinder } from '@/materials/records/blockFinder'
import { listChangedMaterials, listMaterialsToSave } from '@/materials/saving/materialsToSave'
import { MaterialsRequestService } from '@/materials/saving/MaterialsRequestService'
import { savedMaterials } from '@/materials/saving/savedMaterials'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

type Store = ActionStore<AnnotationsState>
type NewAnnotation = Omit<AnnotationValues, 'annotation' | 'isDeleted'>

interface SpokenText {
  text: string
  lang: string
}

const logger = getLogger('AnnotationsStore')

const getBookId = (store: AppStore): string => store.getters['MaterialsStore/getReqParams'].bookId

/** The set tells of an outage itself, and tries again. */
const warnOfOutage = (error: unknown): void => logger.warn(`The annotations are not saved yet: ${error}`)

function startSave(store: AppStore, bookId = getBookId(store)): void {
  store.dispatch('AnnotationsStore/processAnnotationRequest', { bookId }).catch(warnOfOutage)
}

const isOfCategory =
  (id: number) =>
  ({ category, categoryId }: AnnotationMaterial): boolean =>
    category === id || categoryId === id

const listAll = ({ annotations }: AnnotationsState, bookId: string): AnnotationMaterial[] =>
  Object.values(annotations[bookId] ?? {}).flat()

const isSameRecord = (one: AnnotationMaterial, other: AnnotationMaterial | undefined): boolean =>
  isEqual(one.createRawMaterial(), other?.createRawMaterial())

function showAdded(store: AppStore, annotation: AnnotationMaterial, bookId: string): void {
  store.commit('AnnotationsStore/addAnnotation', { annotation, bookId })
  store.commit('CategoriesStore/moveCategoryToBeginning', { categoryId: annotation.category, bookId })
}

/** The highlights and notes of the open book. */
export const AnnotationsStore = {
  state: createAnnotationsState,
  getters: annotationGetters,
  mutations: annotationMutations,
  actions: {
    /** Only blocks that differ are touched, and what was changed here meanwhile stays. */
    async initAnnotations(
      store: Store,
      {
        materials,
        bookId,
      }: { materials: { annotations: StoredMaterial[]; categories: StoredMaterial[] }; bookId: string },
    ): Promise<void> {
      const { state } = store
      const changed = listChangedMaterials(listAll(state, bookId), state.unchangedMaterials[bookId])
      const stored = mergeMaterials(changed, materials.annotations, false)
      const { blocks, categoryOrder } = parseStoredAnnotations(
        stored,
        materials.categories,
        store.getters['ContextStore/appModeGetter'],
        createBlockFinder(store),
      )
      const { categories } = materials
      await store.dispatch('CategoriesStore/initCategories', { categories, bookId, categoryOrder })
      store.commit('AnnotationsStore/keepStoredAnnotations', { stored, bookId })
      const shown = state.annotations[bookId] ?? {}
      for (const blockId of new Set([...Object.keys(shown), ...Object.keys(blocks)])) {
        const [before = [], blockAnnotations = []] = [shown[blockId], blocks[blockId]]
        const isSame =
          before.length === blockAnnotations.length &&
          before.every((annotation, index) => isSameRecord(annotation, blockAnnotations[index]))
        if (!isSame) store.commit('AnnotationsStore/setAnnotations', { blockId, blockAnnotations, bookId })
      }
    },
    async clearAnnotations(store: Store): Promise<void> {
      store.commit('AnnotationsStore/clearStore')
      await store.dispatch('CategoriesStore/clearCategory')
    },

    async buildAnnotation(
      store: Store,
      { locator, categoryId, note }: Omit<NewAnnotation, 'noteHashtags'>,
    ): Promise<AnnotationMaterial> {
      return buildAnnotation(store, { locator, categoryId, note })
    },
    /** Rejects only when there is no annotation: one that stands in the text is saved sooner or later. */
    async processAddAnnotation(store: Store, parts: NewAnnotation): Promise<void> {
      const { locator, categoryId, note, noteHashtags } = parts
      const annotation = buildAnnotation(store, { locator, categoryId, note, noteHashtags })
      await store.dispatch('AnnotationsStore/addAnnotation', { annotation }).catch(warnOfOutage)
    },
    async addAnnotation(store: Store, { annotation }: { annotation: AnnotationMaterial }): Promise<void> {
      const bookId = getBookId(store)
      showAdded(store, annotation, bookId)
      await store.dispatch('AnnotationsStore/processAnnotationRequest', { bookId })
      await store.dispatch('AnnotationsStore/createAnnotationTtsLink', { annotation })
    },
    async addAnnotations(
      store: Store,
      { annotations }: { annotations: AnnotationMaterial[] },
    ): Promise<void> {
      const bookId = getBookId(store)
      annotations.forEach((annotation) => showAdded(store, annotation, bookId))
      await store.dispatch('AnnotationsStore/processAnnotationRequest', { bookId })
    },
    async processChangeAnnotation(store: Store, parts: Omit<AnnotationValues, 'isDeleted'>): Promise<void> {
      if (!parts.annotation) {
        logger.error('No annotation when process change annotation')
        return
      }
      const annotation = buildAnnotation(store, parts)
      await store.dispatch('AnnotationsStore/changeAnnotation', { annotation })
    },
    async changeAnnotation(
      store: Store,
      { annotation, annIndex }: { annotation: AnnotationMaterial; annIndex?: number },
    ): Promise<void> {
      const bookId = getBookId(store)
      store.commit('AnnotationsStore/changeAnnotation', { annotation, bookId, annIndex })
      store.commit('CategoriesStore/moveCategoryToBeginning', { categoryId: annotation.category, bookId })
      startSave(store)
    },
    async deleteAnnotation(store: Store, { annotation }: { annotation: AnnotationMaterial }): Promise<void> {
      store.commit('AnnotationsStore/deleteAnnotationProcess', { annotation, bookId: getBookId(store) })
      startSave(store)
    },
    async deleteAllAnnotationFromPara(store: Store, { paragraphId }: { paragraphId: string }): Promise<void> {
      const blockId = store.getters['BookStore/getBlockIdByParaId'](paragraphId)
      if (!blockId) return
      store.commit('AnnotationsStore/deleteAllAnnotationProcess', { blockId, bookId: getBookId(store) })
      startSave(store)
    },
    async deleteAnnotationsByCategory(
      store: Store,
      { reqParams, categoryId }: { reqParams: MaterialsRequest; categoryId: number },
    ): Promise<void> {
      const { bookId } = reqParams
      const ofCategory = listAll(store.state, bookId).filter(isOfCategory(categoryId))
      for (const annotation of ofCategory.filter(({ isDeleted }) => !isDeleted)) {
        store.commit('AnnotationsStore/deleteAnnotationProcess', { annotation, bookId })
      }
      startSave(store, bookId)
    },
    async changeCategoryToDefault(store: Store, { categoryId }: { categoryId: number }): Promise<void> {
      const bookId = getBookId(store)
      const { id } = store.getters['CategoriesStore/getDefaultCategory']
      for (const annotation of listAll(store.state, bookId).filter(isOfCategory(categoryId))) {
        const { note, noteHashtags, isDeleted } = annotation
        const parts = { annotation, categoryId: id, note, noteHashtags, isDeleted }
        store.commit('AnnotationsStore/changeAnnotation', {
          annotation: buildAnnotation(store, parts),
          bookId,
        })
      }
      startSave(store)
    },
    /** Saves the whole set of a book; settles when it is stored. */
    async processAnnotationRequest({ state }: Store, { bookId }: { bookId: string }): Promise<void> {
      const set = listMaterialsToSave(listAll(state, bookId), state.unchangedMaterials[bookId])
      await savedMaterials.annotations.save(bookId, set)
    },

    /** Has the server prepare the sound of a short annotation, so that it is there when it is wanted. */
    async createAnnotationTtsLink(
      store: Store,
      { annotation }: { annotation: AnnotationMaterial },
    ): Promise<void> {
      const { getters } = store
      if (!getters['ContextStore/isPollyEnabled']) return
      try {
        const { paragraphId } = annotation
        const bookId = getBookId(store)
        const quote = { bookId, materialItem: annotation }
        const { text } = await store.dispatch('MaterialsStore/getHighlightedQuote', quote)
        const lang = getters['BookStore/getParaLanguage'](paragraphId)
        if (!lang || !getters['PlaybackStore/getIsTtsCase'](paragraphId, text)) return
        await store.dispatch('AnnotationsStore/sendRequestToCreateTts', { text, lang })
      } catch (error) {
        logger.error(`Get error on create annotation tts link error: ${error}`)
      }
    },
    async sendRequestToCreateTts(
      store: Store,
      { text, lang }: SpokenText,
    ): Promise<HttpResponse<Blob> | undefined> {
      if (!store.getters['ContextStore/isPollyEnabled']) return undefined
      return MaterialsRequestService.sendRequestToCreateTts(text, lang)
    },

    async injectAnnotationStyles(
      store: Store,
      { styleContainer }: { styleContainer: Element; bookId?: string },
    ): Promise<void> {
      const place = { styleContainer, NS: StyleNamespaces.ANNOTATIONS }
      const styles = Annotation.getCategoryStyles(
        store.getters['CategoriesStore/getCategories'],
        store.getters['CategoriesStore/getAnnClassByCategoryId'],
      )
      MaterialHighlighter.clearCategoryStyles(place)
      MaterialHighlighter.injectCategoryStyles({ ...place, styles })
    },

    /** The narration hears of this action and plays the words in the book's sound. */
    async playAnnotation(
      store: Store,
      { playingAnnId }: { playingAnnId: string; locator: InTextRangeLocator },
    ): Promise<void> {
      store.commit('AnnotationsStore/setPlayingAnnId', playingAnnId)
    },
    /** The narration hears of this action and has the text spoken. */
    async playTtsAnnotation(
      store: Store,
      { playingAnnId }: SpokenText & { playingAnnId: string; locator: InTextRangeLocator },
    ): Promise<void> {
      store.commit('AnnotationsStore/setPlayingAnnId', playingAnnId)
    },
    async stopPlayingAnnotation(store: Store): Promise<void> {
      store.commit('AnnotationsStore/setPlayingAnnId', '')
    },
    async setActiveAnnIds(store: Store, active: Partial<ActiveChips>): Promise<void> {
      store.commit('AnnotationsStore/setActiveAnnIds', active)
    },

    async changeEditingAnnotationData(store: Store, data: NoteEditorData): Promise<void> {
      store.commit('AnnotationsStore/changeEditingAnnotationData', data)
    },
    async clearEditingAnnotationData(store: Store): Promise<void> {
      await store.dispatch('AnnotationsStore/changeEditingAnnotationShowCommentIcon', false)
      await store.dispatch('AnnotationsStore/changeEditingAnnotationShowTagIcon', false)
      store.commit('AnnotationsStore/clearEditingAnnotationData')
    },
    async changeEditingAnnotationShowCommentIcon(store: Store, isShown: boolean): Promise<void> {
      store.commit('AnnotationsStore/changeEditingAnnotationShowCommentIcon', isShown)
    },
    async changeEditingAnnotationShowTagIcon(store: Store, isShown: boolean): Promise<void> {
      store.commit('AnnotationsStore/changeEditingAnnotationShowTagIcon', isShown)
    },
  },
}

declare module '@/core/store' {
  interface LateStoreModules {
    AnnotationsStore: typeof AnnotationsStore
  }
}
