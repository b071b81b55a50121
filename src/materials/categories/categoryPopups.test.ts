import { beforeEach, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { Materials } from '@/data/controllers/Materials'
import { UserNotesController } from '@/data/controllers/UserNotesController'
import { mountForTest } from '@/layouts/mountForTest'
import CategoryPopup from '@/materials/categories/CategoryPopup.vue'
import DeleteTagPopup from '@/materials/categories/DeleteTagPopup.vue'
import TagsPopup from '@/materials/categories/TagsPopup.vue'
import { createMaterialsForTest, type TestMaterials } from '@/materials/createMaterialsForTest'

const law = { id: 20_000, name: 'Law', color: '#102030' }
const createNote = (id: string, fields: object = {}) => {
  const range = { blockId: 'a', start: '1.0', end: '1.4' }
  return { id, type: 'Annotation', ...range, category: law.id, note: id, modifiedAt: 1, ...fields }
}

let materials: TestMaterials

/** Changes the documents on this device, as if a change from another device of the user had arrived. */
const saveOnOtherDevice = ({ bookId, documentContext } = materials, changes: object) =>
  Materials.update({ bookId, materials: changes }, documentContext)

const getCategory = () => materials.store.getters['CategoriesStore/getCategoryById'](law.id)

beforeEach(async () => {
  materials = createMaterialsForTest()
  await saveOnOtherDevice(materials, { categories: [law] })
  await saveOnOtherDevice(materials, {
    annotations: [
      createNote('shown', { noteHashtags: [{ name: 'sea' }] }),
      createNote('deleted', { isDeleted: true }),
    ],
  })
  await materials.load()
})

test('deleting a category moves its notes, with their hashtags, to the default category, and does not restore deleted ones', async () => {
  const { store, bookId, documentContext } = materials
  const popupContext = { category: getCategory(), parentPopup: PopupNames.TAGS_POPUP }
  await mountForTest(DeleteTagPopup, { store, props: { popupContext } })
  await userEvent.click(page.getByRole('button', { name: 'Delete' }))
  await expect
    .poll(() => UserNotesController.get(documentContext.userRW, bookId))
    .toMatchObject([
      { id: 'shown', category: 1, isDeleted: false, noteHashtags: [{ name: 'sea' }] },
      { id: 'deleted', isDeleted: true },
    ])
  expect(getCategory().isDeleted).toBe(true)
})

test('renaming a category does not change its colour, not even one that another device has just chosen', async () => {
  const { store } = materials
  const popupContext = { categoryToEdit: getCategory(), isEditMode: true, parentPopup: PopupNames.TAGS_POPUP }
  await mountForTest(CategoryPopup, {
    store,
    props: { popupContext: { ...popupContext, attachedToElClass: 'a' } },
  })
  const changed = { ...law, color: '#405060', modifiedAt: 2 }
  await saveOnOtherDevice(materials, { categories: [changed] })
  await materials.load()
  await userEvent.fill(page.getByRole('textbox'), 'Laws')
  await userEvent.click(page.getByRole('button', { name: 'Save' }))
  await expect.poll(getCategory).toMatchObject({ name: 'Laws', color: '#405060' })
})

test('the note in the editor gets the category that the user chooses', async () => {
  const { store } = materials
  await mountForTest(TagsPopup, { store, props: { popupContext: { attachedToElClass: 'a' } } })
  await userEvent.click(page.getByRole('button', { name: 'Law' }))
  expect(store.getters['AnnotationsStore/getEditingAnnotationData'].categoryId).toBe(law.id)
})
