import { markRaw } from 'vue'
import type { AppMode } from '@/core/constants/application/AppModes'
import type { LookupTabId } from '@/core/constants/materials/LookupTabIds'
import { ReadingThemes } from '@/core/constants/reader/ReadingThemes'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, ReadStore } from '@/core/readerStore'
import { Utils } from '@/core/utilities/Utils'
import { addFieldTimes } from '@/data/documents/fieldTimes'
import { mergeWithStoredMaterials } from '@/data/documents/mergeMaterials'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import type { StoredMaterial } from '@/data/documents/UserDocuments'
import { RestClient } from '@/data/RestClient'
import { buildCategoryList } from '@/materials/categories/buildCategoryList'
import { dictionaryCategories, isDictionaryCategory } from '@/materials/categories/DictionaryCategories'
import { Annotation } from '@/materials/marks/Annotation'
import { StyleNamespaces } from '@/materials/marks/StyleNamespaces'
import { MaterialHighlighter } from '@/materials/marks/MaterialHighlighter'
import { AnnotationCategory, createCategoryBuilder } from '@/materials/records/AnnotationCategory'
import { getDefaultCategories, type PresetCategory } from '@/materials/records/PresetCategories'
import {
  listChangedMaterials,
  listMaterialsToSave,
  indexById,
  type UnchangedMaterials,
} from '@/materials/saving/materialsToSave'
import { savedMaterials } from '@/materials/saving/savedMaterials'
import { createLookup } from '@/reader/publication/createLookup'

interface State {
  /** By book id, including deleted categories. */
  categories: Record<string, AnnotationCategory[]>
  /** The stored categories that were not changed on this device, by book id. They are saved exactly as they were. */
  unchangedMaterials: Record<string, UnchangedMaterials>
}

interface CategoryOfBook {
  category: AnnotationCategory
  bookId: string
}

/** Larger than the ids of the presets and of the dictionary popup's categories. */
const MIN_NEW_ID = 10_000
const MAX_NEW_ID = 999_999_999

const logger = getLogger('CategoriesStore')

const createState = (): State => ({ categories: createLookup(), unchangedMaterials: createLookup() })

const findCategory = (store: ReadStore, id: number): AnnotationCategory | undefined =>
  store.getters['CategoriesStore/getCategories'].find((category) => category.id === id)

const getBookId = (store: ReadStore): string => store.getters['MaterialsStore/getReqParams'].bookId

/** Resolves when the categories are stored. */
function saveCategories({ state }: ActionStore<State>, bookId: string): Promise<void> {
  const set = listMaterialsToSave(state.categories[bookId] ?? [], state.unchangedMaterials[bookId])
  return savedMaterials.categories.save(bookId, set)
}

/** The categories for annotations in the open book. The category that was used last comes first. */
export const CategoriesStore = {
  state: createState,
  getters: {
    /** Returns the categories of the open book, including deleted ones. */
    getAllCategories: ({ categories }: State, store: ReadStore): AnnotationCategory[] =>
      categories[store.getters['OpenParameterStore/getPublicationId']] ?? [],
    /** Like `getAllCategories`, but without deleted categories. */
    getCategories: (_state: State, store: ReadStore): AnnotationCategory[] =>
      store.getters['CategoriesStore/getAllCategories'].filter(({ isDeleted }) => !isDeleted),
    /** Returns the categories that the user can choose. Those of the dictionary popup are left out. */
    getShownCategories: (_state: State, store: ReadStore): AnnotationCategory[] =>
      store.getters['CategoriesStore/getCategories'].filter((category) => !isDictionaryCategory(category)),
    /** Returns the preset categories, not those that the user has created. */
    getAllDefaultCategories: (_state: State, store: ReadStore) => (): AnnotationCategory[] =>
      store.getters['CategoriesStore/getShownCategories'].filter(({ isDefault }) => isDefault),
    getCustomCategories: (_state: State, store: ReadStore) => (): AnnotationCategory[] =>
      store.getters['CategoriesStore/getShownCategories'].filter(({ isDefault }) => !isDefault),
    isCategoriesExist: (_state: State, store: ReadStore): boolean =>
      store.getters['CategoriesStore/getCategories'].length > 0,
    /** Returns the one preset category for annotations whose own category is unknown or deleted. */
    getDefaultCategory: (): PresetCategory =>
      getDefaultCategories().find(({ defaultCategory }) => defaultCategory) as PresetCategory,
    /** Returns a random id, so that two devices that are offline do not use the same one. */
    getNewCategoryId: (_state: State, store: ReadStore): number => {
      const usedIds = store.getters['CategoriesStore/getAllCategories'].map(({ id }) => id)
      let id: number
      do id = MIN_NEW_ID + Math.floor(Math.random() * (MAX_NEW_ID - MIN_NEW_ID + 1))
      while (usedIds.includes(id))
      return id
    },
    getAnnClassByCategoryId:
      (_state: State) =>
      (id: number): string =>
        `${Annotation.getGenericAnnotationClass()}-cat-${Utils.encodeHex(String(id))}`,
    /** Also finds deleted categories. Returns an empty object if the category does not exist. */
    getCategoryById:
      (_state: State, store: ReadStore) =>
      (id: number): Partial<AnnotationCategory> =>
        store.getters['CategoriesStore/getAllCategories'].find((category) => category.id === id) ?? {},
    getCategoryNameById:
      (_state: State, store: ReadStore) =>
      (id: number): string =>
        findCategory(store, id)?.name ?? '',
    getCategoryLabelById:
      (_state: State, store: ReadStore) =>
      (id: number): string =>
        findCategory(store, id)?.label ?? '',
    /** Returns the colour for the current theme. */
    getCategoryColorById:
      (_state: State, store: ReadStore) =>
      (id: number): string => {
        const category = findCategory(store, id)
        const theme = store.getters['ReadingSettingsStore/getThemeName']
        return (theme === ReadingThemes.NIGHT ? category?.nightColor : category?.color) ?? ''
      },
  },
  mutations: {
    /**
     * Replaces the categories of a book. `categoryOrder` contains the ids of the categories that its annotations have,
     * the last used first.
     */
    setCategories(
      state: State,
      payload: { categories: StoredMaterial[]; appMode: AppMode; bookId: string; categoryOrder?: number[] },
    ): void {
      const { bookId, categories, appMode, categoryOrder } = payload
      state.unchangedMaterials[bookId] = markRaw(indexById(categories))
      state.categories[bookId] = buildCategoryList(categories, appMode, categoryOrder)
    },
    moveCategoryToBeginning(
      { categories }: State,
      { categoryId, bookId }: { categoryId: number; bookId: string },
    ): void {
      const list = categories[bookId] ?? []
      const moved = list.find(({ id }) => id === categoryId)
      if (moved && moved !== list[0]) {
        categories[bookId] = [moved, ...list.filter((category) => category !== moved)]
      }
    },
    addCategoryProcess({ categories }: State, { category, bookId }: CategoryOfBook): void {
      const list = categories[bookId] ?? []
      if (!list.some(({ id }) => id === category.id)) categories[bookId] = [...list, category]
    },
    /** Also removes the category from `unchangedMaterials`. Otherwise, its old version would be saved again. */
    changeCategory({ categories, unchangedMaterials }: State, { category, bookId }: CategoryOfBook): void {
      const index = categories[bookId]?.findIndex(({ id }) => id === category.id) ?? -1
      if (index < 0) return
      unchangedMaterials[bookId]?.delete(category.id)
      categories[bookId]?.splice(index, 1, category)
    },
    /** Only marks the category as deleted. If it were removed, another device that still has it would restore it. */
    deleteCategory(
      { categories, unchangedMaterials }: State,
      { indexToDelete, bookId }: { indexToDelete: number; bookId: string },
    ): void {
      const category = categories[bookId]?.[indexToDelete]
      if (!category) return
      unchangedMaterials[bookId]?.delete(category.id)
      const deleted = { ...category, isDeleted: true, modifiedAt: getTimeAfter(category.modifiedAt) }
      categories[bookId]?.splice(indexToDelete, 1, new AnnotationCategory(deleted))
    },
    clearStore(state: State): void {
      Object.assign(state, createState())
    },
  },
  actions: {
    /** Shows stored categories, merged with the changes that were made on this device since the last load. */
    async initCategories(
      store: ActionStore<State>,
      payload: { categories: StoredMaterial[]; bookId: string; categoryOrder?: number[] },
    ): Promise<void> {
      const { bookId } = payload
      const { categories, unchangedMaterials } = store.state
      // Without the presets: `setCategories` does not use their stored records, but creates them again.
      const customCategories = (categories[bookId] ?? []).filter(({ isDefault }) => !isDefault)
      const localChanges = listChangedMaterials(customCategories, unchangedMaterials[bookId])
      store.commit('CategoriesStore/setCategories', {
        ...payload,
        categories: mergeWithStoredMaterials(localChanges, payload.categories),
        appMode: store.getters['ContextStore/appModeGetter'],
      })
    },
    async clearCategory(store: ActionStore<State>): Promise<void> {
      store.commit('CategoriesStore/clearStore')
    },
    async addCategory(
      store: ActionStore<State>,
      { category }: { category: AnnotationCategory },
    ): Promise<void> {
      const bookId = getBookId(store)
      store.commit('CategoriesStore/addCategoryProcess', { category, bookId })
      await saveCategories(store, bookId)
    },
    async changeCategory(
      store: ActionStore<State>,
      { category }: { category: AnnotationCategory },
    ): Promise<void> {
      const bookId = getBookId(store)
      const before = store.getters['CategoriesStore/getCategoryById'](category.id)
      const modifiedAt = getTimeAfter(before.modifiedAt)
      // Each field has its own time, so that a new name and a new colour from two devices can be merged.
      const fields = (['name', 'color', 'nightColor', 'underline'] as const).filter(
        (field) => before[field] !== category[field],
      )
      const fieldTimes = addFieldTimes(before.fieldTimes, fields, modifiedAt)
      const changed = new AnnotationCategory({ ...category, modifiedAt, fieldTimes })
      store.commit('CategoriesStore/changeCategory', { category: changed, bookId })
      await saveCategories(store, bookId)
    },
    /** Also deletes the annotations of the category, unless the caller has moved them to another category before. */
    async deleteCategory(store: ActionStore<State>, { categoryId }: { categoryId: number }): Promise<void> {
      const reqParams = store.getters['MaterialsStore/getReqParams']
      const { bookId } = reqParams
      const categories = store.getters['CategoriesStore/getAllCategories']
      const indexToDelete = categories.findIndex(({ id }) => id === categoryId)
      if (indexToDelete < 0) return
      store.commit('CategoriesStore/deleteCategory', { indexToDelete, bookId })
      // Happens before the save, because notes that arrive from another device during the save must be kept.
      await store.dispatch('AnnotationsStore/deleteAnnotationsByCategory', { reqParams, categoryId })
      await saveCategories(store, bookId)
    },
    /**
     * Returns the id of the category for notes from a tab of the dictionary popup. Creates the category if necessary,
     * but does not wait until it is saved.
     */
    async createDictionaryCategory(
      store: ActionStore<State>,
      { tabId }: { tabId: LookupTabId },
    ): Promise<number> {
      const { id, name, color, nightColor } = dictionaryCategories[tabId]
      if (store.getters['CategoriesStore/getAllCategories'].some((category) => category.id === id)) return id
      const builder = createCategoryBuilder().setId(id).setName(name).setColor(color)
      const category = builder.setNightColor(nightColor).setUnderline(true).build()
      store.dispatch('CategoriesStore/addCategory', { category }).catch((error) => logger.warn(error))
      return id
    },
    /** Adds the CSS rules for a new or changed category. They override its earlier rules. */
    async injectCategoryStyle(
      store: ActionStore<State>,
      { category, styleContainer }: { category: AnnotationCategory; styleContainer: Element },
    ): Promise<void> {
      const className = store.getters['CategoriesStore/getAnnClassByCategoryId'](category.id)
      const styles = Annotation.getCategoryStyle(category, `.${className}`)
      MaterialHighlighter.injectCategoryStyles({ styleContainer, styles, NS: StyleNamespaces.ANNOTATIONS })
    },
    /** Not about annotations: returns the number of publications in each category of the catalogue. It is not used. */
    async fetchPublicationsCountByCategories(): Promise<unknown> {
      try {
        return (await RestClient.restRequest('GET', 'Publications', 'getPublicationsCountByCategories')).data
      } catch (error) {
        logger.error('fetchPublicationsCountByCategories error', error)
        return undefined
      }
    },
  },
}

declare module '@/core/store' {
  interface LateStoreModules {
    CategoriesStore: typeof CategoriesStore
  }
}
