import { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import type { MaterialsRequest } from '@/data/MaterialsRequest'
import type { EssayTaskMaterial } from '@/materials/records/EssayTaskMaterial'
import type { ParaNoteMaterial } from '@/materials/records/ParaNoteMaterial'
import type { RawQuestion } from '@/materials/records/RawTest'
import type { StoredStudyMaterials } from '@/materials/records/StoredStudyMaterials'
import type { TestEditorView } from '@/materials/records/TestEditorView'
import { FlashcardMaterial, QuizMaterial } from '@/materials/records/TestMaterial'
import { type BookMaterials, type MaterialsByParaId, createBookMaterials } from '@/materials/study/BookMaterials'
import { createParagraphMaterial } from '@/materials/study/MaterialsBuilder'
import type { StudyMaterial } from '@/materials/study/ParagraphMaterialView'
import { prepareTest } from '@/materials/study/prepareTest'
import {
  getStateMaterialPositionByPosition,
  createEmptyTiledBook,
  type StudyState,
  type TilesByParaId,
} from '@/materials/study/StudyState'
import { getNextChangeTime } from '@/materials/study/getNextChangeTime'
import { createLookup } from '@/reader/publication/createLookup'

interface Identified {
  id: string
}

export interface NewTest {
  bookId: string
  paraId: string
  testId: string
}

const without = <T extends Identified>(list: readonly T[] = [], id: string): T[] =>
  list.filter((entry) => entry.id !== id)

/** In the place of the one with its id, else at the end. */
const withEntry = <T extends Identified>(list: readonly T[] = [], entry: T): T[] =>
  list.some(({ id }) => id === entry.id)
    ? list.map((other) => (other.id === entry.id ? entry : other))
    : [...list, entry]

const materialsOf = (state: StudyState, bookId = ''): BookMaterials =>
  (state.materials[bookId] ??= createBookMaterials())

function put<T extends StudyMaterial>(materials: MaterialsByParaId<T>, material: T): void {
  materials[material.paragraphId] = withEntry(materials[material.paragraphId], material)
}

function dropTile(tiles: TilesByParaId, { id, paragraphId }: Pick<StudyMaterial, 'id' | 'paragraphId'>): void {
  // Nobody who draws this paragraph is disturbed for nothing.
  if (tiles[paragraphId]?.some((view) => view.id === id)) tiles[paragraphId] = without(tiles[paragraphId], id)
}

/** In its place, unless it has moved to the other side of its paragraph. */
function showTile(state: StudyState, material: StudyMaterial): void {
  const view = createParagraphMaterial(material.type, material)
  if (!view) return
  const position = 'position' in material ? material.position : undefined
  const place = getStateMaterialPositionByPosition(position)
  dropTile(state[place === 'beforeParaMaterials' ? 'afterParaMaterials' : 'beforeParaMaterials'], material)
  state[place][material.paragraphId] = withEntry(state[place][material.paragraphId], view)
}

function remove(state: StudyState, kind: 'essayTask' | 'quizes' | 'flashcards', { id }: Identified): void {
  for (const book of Object.values(state.materials)) {
    const materials: MaterialsByParaId<StudyMaterial> = book[kind]
    for (const [paragraphId, list] of Object.entries(materials)) {
      if (!list.some((material) => material.id === id)) continue
      materials[paragraphId] = without(list, id)
      dropTile(state.afterParaMaterials, { id, paragraphId })
    }
  }
}

const startTest = ({ bookId, paraId, testId }: NewTest) => {
  const now = Date.now()
  return { _id: testId, publicationId: bookId, locator: paraId, createdAt: now, modifiedAt: now }
}

function putParaNote(state: StudyState, note: ParaNoteMaterial, { bookId }: MaterialsRequest): void {
  put(materialsOf(state, bookId).paragraphNotes, note)
  showTile(state, note)
}

function putTest(state: StudyState, test: QuizMaterial | FlashcardMaterial): void {
  const { quizes, flashcards } = materialsOf(state, test.publicationId)
  if (test.type === MaterialTypes.QUIZ) put(quizes, test)
  else put(flashcards, test)
  showTile(state, test)
}

function putEssayTask(state: StudyState, { essay }: { essay: EssayTaskMaterial }): void {
  put(materialsOf(state, essay.publicationId).essayTask, essay)
  showTile(state, essay)
}

/** A load may have dropped a test that was being written: it comes back. */
const changeTest = (state: StudyState, { test }: { test: TestEditorView }): void =>
  putTest(state, prepareTest(test, test.bookId, getNextChangeTime(state.materials, test.id)))

export const studyMutations = {
  setTiledBook(state: StudyState, book = createEmptyTiledBook()): void {
    state.tiledBook = book
  },
  setLostBookId(state: StudyState, bookId: string): void {
    state.lostBookId = bookId
  },
  initBeforeParaMaterials(state: StudyState, tiles: TilesByParaId): void {
    state.beforeParaMaterials = createLookup(Object.entries(tiles))
  },
  initAfterParaMaterials(state: StudyState, tiles: TilesByParaId): void {
    state.afterParaMaterials = createLookup(Object.entries(tiles))
  },
  addAllMaterials(
    state: StudyState,
    { materials, bookId }: { materials: StoredStudyMaterials; bookId: string },
  ): void {
    state.materials[bookId] = createBookMaterials(materials)
  },
  forgetAllMaterials(state: StudyState): void {
    state.materials = createLookup()
    state.vocabularyQuestions = []
  },

  addParaNote(
    state: StudyState,
    { paraNote, reqParams }: { paraNote: ParaNoteMaterial; reqParams: MaterialsRequest },
  ): void {
    putParaNote(state, paraNote, reqParams)
  },
  changeParaNote(
    state: StudyState,
    { editedParaNote, reqParams }: { editedParaNote: ParaNoteMaterial; reqParams: MaterialsRequest },
  ): void {
    putParaNote(state, editedParaNote, reqParams)
  },
  /** The record stays, marked as deleted. */
  deleteParaNote(
    state: StudyState,
    { paraNoteToDelete, reqParams }: { paraNoteToDelete: ParaNoteMaterial; reqParams: MaterialsRequest },
  ): void {
    put(materialsOf(state, reqParams.bookId).paragraphNotes, paraNoteToDelete)
    dropTile(state.beforeParaMaterials, paraNoteToDelete)
    dropTile(state.afterParaMaterials, paraNoteToDelete)
  },

  addEssayTask: putEssayTask,
  changeEssayTask: putEssayTask,
  deleteEssayTask: (state: StudyState, { essay }: { essay: Identified }): void =>
    remove(state, 'essayTask', essay),

  addQuiz: (state: StudyState, test: NewTest): void => putTest(state, new QuizMaterial(startTest(test))),
  addFlashcard: (state: StudyState, test: NewTest): void =>
    putTest(state, new FlashcardMaterial(startTest(test))),
  changeQuiz: changeTest,
  changeFlashcard: changeTest,
  deleteQuiz: (state: StudyState, { quizToDelete }: { quizToDelete: Identified }): void =>
    remove(state, 'quizes', quizToDelete),
  deleteFlashcard: (state: StudyState, { flashcardToDelete }: { flashcardToDelete: Identified }): void =>
    remove(state, 'flashcards', flashcardToDelete),
  setTestQuestions(
    _state: StudyState,
    { test, questions }: { test: QuizMaterial | FlashcardMaterial; questions?: RawQuestion[] },
  ): void {
    test.changeTestQuestions(questions)
  },
  removeVocabularyQuestion(state: StudyState, questionId: string): void {
    state.vocabularyQuestions = state.vocabularyQuestions.filter(({ _id }) => _id !== questionId)
  },
}
