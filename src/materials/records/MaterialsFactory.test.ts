/*
 * Checks the path from a stored record or a builder to a material, and from there to the form that
 * is stored and sent. The cases cover how the type of a record is determined, whether known
 * records survive a round trip, and which values are filled in when a builder sets only some
 * fields.
 */
import { expect, test } from 'vitest'
import { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import { createCategoryBuilder } from '@/materials/records/AnnotationCategory'
import { MaterialsFactory } from '@/materials/records/MaterialsFactory'
import { RawMaterialsFactory } from '@/materials/records/RawMaterialsFactory'

const { createMaterialByType, createBuilderByType } = MaterialsFactory

test('a record without a type becomes an annotation if it has the fields of one, even if a bookmark is requested', () => {
  const material = { blockId: 'b', start: '1.0', end: '1.4', note: '', category: 3 }
  expect(createMaterialByType({ material, type: MaterialTypes.BOOKMARK })).toMatchObject({
    type: 'Annotation',
    categoryId: 3,
  })
  // The detected type is also written into the record that was passed in, so callers see their own
  // object change.
  expect(material).toHaveProperty('type', 'Annotation')
})

test('no material is created from a record with an unknown type', () => {
  expect(createMaterialByType({ material: {}, type: 'Sketch' })).toBeUndefined()
})

test.each([
  {
    id: 'a',
    type: 'Annotation',
    createdAt: 1,
    modifiedAt: 2,
    blockId: 'b',
    start: '1.0',
    end: '1.4',
    category: 3,
    categoryId: 3,
    note: 'n',
    studyGuide: false,
    isDeleted: true,
    noteHashtags: [],
  },
  {
    id: 'm',
    type: 'Bookmark',
    createdAt: 1,
    blockId: 'b',
    locator: '1.0.4',
    paraNum: '7',
    paragraphId: 'para_1',
  },
])('a stored record with the type $type is saved again with the same fields', (material) => {
  // `toEqual` ignores keys whose value is undefined, so optional fields may be present without a
  // value. A lost or altered value still fails, for example if the locator '1.0.4' were serialized
  // differently.
  const created = createMaterialByType({ material, type: material.type })
  expect(created?.createRawMaterial()).toEqual(material)
})

test('a new category gets a name of at most 20 characters, the pencil underline, and its colour also as night colour', () => {
  // The name has 25 characters and is cut after the 20th, in the middle of the last word. The id
  // 100 lies outside the preset ids 1 to 5.
  const builder = createCategoryBuilder().setId(100).setName('A name of 25 characters..')
  const category = builder.setColor('#102030').setUnderline('penUnderline').build()
  expect(category.createRawMaterial()).toMatchObject({
    name: 'A name of 25 charact',
    underline: 'pencilUnderline',
    nightColor: '#102030',
    isDefault: false,
  })
})

test('quizzes, paragraph notes and questions are sent with the fields that the server requires', () => {
  // Both ids that are set here must reappear inside the `dataAttr` string.
  const quiz = createBuilderByType(MaterialTypes.QUIZ).setId('q').setParagraphId('para_4').build()
  expect(quiz.createRawMaterial()).toMatchObject({
    type: 'Test',
    testType: 'Quiz',
    dataAttr: 'data-selectable=none data-test-para="para_4" data-test-id="q"',
    progress: { title: 'ManageTest.questions.label' },
  })
  // No position is set, so 'B' is the default for a note after its paragraph.
  const note = createBuilderByType(MaterialTypes.PARA_NOTE).setId('n').setParagraphId('para_4').build()
  expect(note.createRawMaterial()).toMatchObject({ id: 'n', position: 'B', studyGuide: true })
  // Only the question text is set. The empty answer and the three empty incorrect answers, under
  // the keys 0 to 2, are defaults.
  const question = RawMaterialsFactory.createRawQuestionBuilder().setQuestion('Why?').build()
  expect(question).toMatchObject({
    answer: '',
    incorrectAnswers: { 0: '', 1: '', 2: '' },
    type: 'FlashcardStudy',
  })
})
