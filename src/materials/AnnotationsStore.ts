import { isEqual } from 'es-toolkit'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, AppStore } from '@/core/readerStore'
import { mergeWithStoredMaterials } from '@/data/documents/mergeMaterials'
import type { StoredMaterial } from '@/data/documents/UserDocuments'
import type { HttpResponse } from '@/data/fetchResponse'
import type { MaterialsRequest } from '@/data/MaterialsRequest'
import { annotationGetters } from '@/materials/annotations/annotationGetters'
import { annotationMutations } from '@/materials/annotations/annotationMutations'
import {
  type ActiveChips,
  type AnnotationsByBlock,
  type AnnotationsState,
  createAnnotationsState,
  type NoteEditorData,
} from '@/materials/annotations/AnnotationsState'
import { parseStoredAnnotations } from '@/materials/annotations/parseStoredAnnotations'
import { type AnnotationValues, buildAnnotation } from '@/materials/annotations/buildAnnotation'
import { Annotation } from '@/materials/marks/Annotation'
import { StyleNamespaces } from '@/materials/marks/StyleNamespaces'
import { MaterialHighlighter } from '@/materials/marks/MaterialHighlighter'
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

/** Only logs the error, because `savedMaterials` shows a message to the user and repeats the save. */
const logFailedSave = (error: unknown): void => logger.warn(`The annotations are not saved yet: ${error}`)

function startSavingAnnotations(store: AppStore, bookId = getBookId(store)): void {
  store.dispatch('AnnotationsStore/processAnnotationRequest', { bookId }).catch(logFailedSave)
}

/**
 * Whether an annotation belongs to a category, or is only shown in it. These can be two categories: see the comments of
 * `AnnotationMaterial`.
 */
const isInCategory =
  (id: number) =>
  ({ category, categoryId }: AnnotationMaterial): boolean =>
    category === id || categoryId === id

const listBookAnnotations = ({ annotations }: AnnotationsState, bookId: string): AnnotationMaterial[] =>
  Object.values(annotations[bookId] ?? {}).flat()

const hasSameRecord = (one: AnnotationMaterial, other: AnnotationMaterial | undefined): boolean =>
  isEqual(one.createRawMaterial(), other?.createRawMaterial())

/** Replaces only the blocks of a book that differ from the new ones, so that nothing else is rendered again. */
function replaceChangedBlocks(store: Store, bookId: string, newBlocks: AnnotationsByBlock): void {
  const oldBlocks = store.state.annotations[bookId] ?? {}
  for (const blockId of new Set([...Object.keys(oldBlocks), ...Object.keys(newBlocks)])) {
    const oldAnnotations = oldBlocks[blockId] ?? []
    const blockAnnotations = newBlocks[blockId] ?? []
    const isSame =
      oldAnnotations.length === blockAnnotations.length &&
      oldAnnotations.every((annotation, index) => hasSameRecord(annotation, blockAnnotations[index]))
    if (!isSame) store.commit('AnnotationsStore/setAnnotations', { blockId, blockAnnotations, bookId })
  }
}

function commitNewAnnotation(store: AppStore, annotation: AnnotationMaterial, bookId: string): void {
  store.commit('AnnotationsStore/addAnnotation', { annotation, bookId })
  store.commit('CategoriesStore/moveCategoryToBeginning', { categoryId: annotation.category, bookId })
}

/**
 * The highlights and notes of the open book. An action changes the store first, and then saves all annotations of the
 * book. Several actions and mutations have similar names. When the user adds a note, they run in this order:
 *
 * 1. The action `processAddAnnotation` creates an annotation from the values that the user has entered.
 * 2. The action `addAnnotation` receives this annotation, and runs the next two steps.
 * 3. The mutation `addAnnotation` puts the annotation in the store.
 * 4. The action `processAnnotationRequest` saves all annotations of the book.
 *
 * `processChangeAnnotation` and `changeAnnotation` are divided in the same way, but do not wait until the annotations
 * are saved.
 */
export const AnnotationsStore = {
  state: createAnnotationsState,
  getters: annotationGetters,
  mutations: annotationMutations,
  actions: {
    /** Shows stored annotations, merged with the changes that were made on this device since the last load. */
    async initAnnotations(
      store: Store,
      {
        materials,
        bookId,
      }: { materials: { annotations: StoredMaterial[]; categories: StoredMaterial[] }; bookId: string },
    ): Promise<void> {
      const { state } = store
      const localChanges = listChangedMaterials(
        listBookAnnotations(state, bookId),
        state.unchangedMaterials[bookId],
      )
      const merged = mergeWithStoredMaterials(localChanges, materials.annotations)
      const { blocks: newBlocks, categoryOrder } = parseStoredAnnotations(
        merged,
        materials.categories,
        store.getters['ContextStore/appModeGetter'],
        createBlockFinder(store),
      )
      const { categories } = materials
      await store.dispatch('CategoriesStore/initCategories', { categories, bookId, categoryOrder })
      store.commit('AnnotationsStore/keepStoredAnnotations', { stored: merged, bookId })
      replaceChangedBlocks(store, bookId, newBlocks)
    },
    async clearAnnotations(store: Store): Promise<void> {
      store.commit('AnnotationsStore/clearStore')
      await store.dispatch('CategoriesStore/clearCategory')
    },

    /** For the console tools only. Returns a new annotation, but neither shows nor saves it. */
    async buildAnnotation(
      store: Store,
      { locator, categoryId, note }: Omit<NewAnnotation, 'noteHashtags'>,
    ): Promise<AnnotationMaterial> {
      return buildAnnotation(store, { locator, categoryId, note })
    },
    /** Creates an annotation and adds it. Rejects only if it could not be created. A failed save is repeated later. */
    async processAddAnnotation(store: Store, values: NewAnnotation): Promise<void> {
      const { locator, categoryId, note, noteHashtags } = values
      const annotation = buildAnnotation(store, { locator, categoryId, note, noteHashtags })
      await store.dispatch('AnnotationsStore/addAnnotation', { annotation }).catch(logFailedSave)
    },
    /** Adds a finished annotation. Resolves when it is saved, and rejects if that fails. */
    async addAnnotation(store: Store, { annotation }: { annotation: AnnotationMaterial }): Promise<void> {
      const bookId = getBookId(store)
      commitNewAnnotation(store, annotation, bookId)
      await store.dispatch('AnnotationsStore/processAnnotationRequest', { bookId })
      await store.dispatch('AnnotationsStore/createAnnotationTtsLink', { annotation })
    },
    /** Like `addAnnotation`, but requests no speech. Only the console tools use this action, to test the margin. */
    async addAnnotations(
      store: Store,
      { annotations }: { annotations: AnnotationMaterial[] },
    ): Promise<void> {
      const bookId = getBookId(store)
      annotations.forEach((annotation) => commitNewAnnotation(store, annotation, bookId))
      await store.dispatch('AnnotationsStore/processAnnotationRequest', { bookId })
    },
    /** Changes an annotation to the values that the user has entered. */
    async processChangeAnnotation(store: Store, values: Omit<AnnotationValues, 'isDeleted'>): Promise<void> {
      if (!values.annotation) {
        logger.error('No annotation when process change annotation')
        return
      }
      const annotation = buildAnnotation(store, values)
      await store.dispatch('AnnotationsStore/changeAnnotation', { annotation })
    },
    /**
     * Replaces the annotation with the same id. If it has disappeared from the store since the user began to edit it,
     * adds it again, so that their text is not lost. `annIndex` is its index in the block, if the caller knows it.
     */
    async changeAnnotation(
      store: Store,
      { annotation, annIndex }: { annotation: AnnotationMaterial; annIndex?: number },
    ): Promise<void> {
      const bookId = getBookId(store)
      const isInStore = listBookAnnotations(store.state, bookId).some(({ id }) => id === annotation.id)
      if (isInStore) store.commit('AnnotationsStore/changeAnnotation', { annotation, bookId, annIndex })
      else store.commit('AnnotationsStore/addAnnotation', { annotation, bookId })
      store.commit('CategoriesStore/moveCategoryToBeginning', { categoryId: annotation.category, bookId })
      startSavingAnnotations(store)
    },
    async deleteAnnotation(store: Store, { annotation }: { annotation: AnnotationMaterial }): Promise<void> {
      store.commit('AnnotationsStore/deleteAnnotationProcess', { annotation, bookId: getBookId(store) })
      startSavingAnnotations(store)
    },
    /** For the console tools only. Does nothing if the paragraph has no block id. */
    async deleteAllAnnotationFromPara(store: Store, { paragraphId }: { paragraphId: string }): Promise<void> {
      const blockId = store.getters['BookStore/getBlockIdByParaId'](paragraphId)
      if (!blockId) return
      store.commit('AnnotationsStore/deleteAllAnnotationProcess', { blockId, bookId: getBookId(store) })
      startSavingAnnotations(store)
    },
    async deleteAnnotationsByCategory(
      store: Store,
      { reqParams, categoryId }: { reqParams: MaterialsRequest; categoryId: number },
    ): Promise<void> {
      const { bookId } = reqParams
      const categoryAnnotations = listBookAnnotations(store.state, bookId).filter(isInCategory(categoryId))
      for (const annotation of categoryAnnotations.filter(({ isDeleted }) => !isDeleted)) {
        store.commit('AnnotationsStore/deleteAnnotationProcess', { annotation, bookId })
      }
      startSavingAnnotations(store, bookId)
    },
    /** Moves all annotations of a category to the default category, including deleted ones. */
    async changeCategoryToDefault(store: Store, { categoryId }: { categoryId: number }): Promise<void> {
      const bookId = getBookId(store)
      const { id } = store.getters['CategoriesStore/getDefaultCategory']
      for (const annotation of listBookAnnotations(store.state, bookId).filter(isInCategory(categoryId))) {
        const { note, noteHashtags, isDeleted } = annotation
        const values = { annotation, categoryId: id, note, noteHashtags, isDeleted }
        store.commit('AnnotationsStore/changeAnnotation', {
          annotation: buildAnnotation(store, values),
          bookId,
        })
      }
      startSavingAnnotations(store)
    },
    /** Saves all annotations of a book. Resolves when they are stored. */
    async processAnnotationRequest({ state }: Store, { bookId }: { bookId: string }): Promise<void> {
      const set = listMaterialsToSave(listBookAnnotations(state, bookId), state.unchangedMaterials[bookId])
      await savedMaterials.annotations.save(bookId, set)
    },

    /** Requests the speech for a short annotation, so that it is ready on the server when the user plays it. */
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

    /** Replaces the CSS rules for the marks of all categories. */
    async injectAnnotationStyles(
      store: Store,
      { styleContainer }: { styleContainer: Element; bookId?: string },
    ): Promise<void> {
      const target = { styleContainer, NS: StyleNamespaces.ANNOTATIONS }
      const styles = Annotation.getCategoryStyles(
        store.getters['CategoriesStore/getCategories'],
        store.getters['CategoriesStore/getAnnClassByCategoryId'],
      )
      MaterialHighlighter.clearCategoryStyles(target)
      MaterialHighlighter.injectCategoryStyles({ ...target, styles })
    },

    /** The reader subscribes to this action, and plays the narration of the annotated text. */
    async playAnnotation(
      store: Store,
      { playingAnnId }: { playingAnnId: string; locator: InTextRangeLocator },
    ): Promise<void> {
      store.commit('AnnotationsStore/setPlayingAnnId', playingAnnId)
    },
    /** The reader subscribes to this action, and plays the text as speech. */
    async playTtsAnnotation(
      store: Store,
      { playingAnnId }: SpokenText & { playingAnnId: string; locator: InTextRangeLocator },
    ): Promise<void> {
      store.commit('AnnotationsStore/setPlayingAnnId', playingAnnId)
    },
    async stopPlayingAnnotation(store: Store): Promise<void> {
      store.commit('AnnotationsStore/setPlayingAnnId', '')
    },
    /** Highlights the chips of these annotations. */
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
