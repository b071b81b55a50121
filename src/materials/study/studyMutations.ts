/*
 * Changes the study state: the stored materials, kept by book, kind and paragraph, and the tiles,
 * kept by paragraph in one lookup for each side. Adding or changing a material goes through the
 * put functions, which first store it with putMaterial and then refresh its tile with showTile.
 * Deleting an exercise removes it from both places, while a deleted note loses only its tile.
 * Lists are replaced by new arrays and not changed in place. The bulk mutations set materials and
 * tiles separately, so a caller that needs both must commit both.
 */
import { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import type { MaterialsRequest } from '@/data/MaterialsRequest'
import type { EssayTaskMaterial } from '@/materials/records/EssayTaskMaterial'
import type { ParaNoteMaterial } from '@/materials/records/ParaNoteMaterial'
import type { RawQuestion } from '@/materials/records/RawTest'
import type { StoredStudyMaterials } from '@/materials/records/StoredStudyMaterials'
import type { TestEditorView } from '@/materials/records/TestEditorView'
import { FlashcardMaterial, QuizMaterial } from '@/materials/records/TestMaterial'
import {
  type BookMaterials,
  type MaterialsByParaId,
  createBookMaterials,
} from '@/materials/study/BookMaterials'
import { findExercise } from '@/materials/study/findExercise'
import { createParagraphMaterial } from '@/materials/study/MaterialsBuilder'
import type { StudyMaterial } from '@/materials/study/ParagraphMaterialView'
import { prepareTest } from '@/materials/study/prepareTest'
import {
  getStateMaterialPositionByPosition,
  createEmptyTiledBook,
  type StudyState,
  type TilesByParaId,
} from '@/materials/study/StudyState'
import { createLookup } from '@/reader/publication/createLookup'

interface WithId {
  id: string
}

/**
 * The caller chooses `testId`, which becomes the `_id` of the new material. `paraId` becomes its
 * locator.
 */
export interface NewTest {
  bookId: string
  paraId: string
  testId: string
}

const removeById = <T extends WithId>(list: readonly T[] = [], id: string): T[] =>
  list.filter((entry) => entry.id !== id)

/** Replaces the entry that has the same id. If there is none, adds the entry at the end. */
const replaceOrAppend = <T extends WithId>(list: readonly T[] = [], entry: T): T[] =>
  list.some(({ id }) => id === entry.id)
    ? list.map((other) => (other.id === entry.id ? entry : other))
    : [...list, entry]

/**
 * Stores the new, empty materials in the state as well as returning them, so what a caller puts
 * into the result is kept.
 */
const getOrCreateBookMaterials = (state: StudyState, bookId = ''): BookMaterials =>
  (state.materials[bookId] ??= createBookMaterials())

/**
 * Searches only the list of the paragraph that the material names now. A paragraph without a list
 * gets one, because replaceOrAppend treats undefined as an empty list.
 */
function putMaterial<T extends StudyMaterial>(materials: MaterialsByParaId<T>, material: T): void {
  materials[material.paragraphId] = replaceOrAppend(materials[material.paragraphId], material)
}

function removeTile(
  tiles: TilesByParaId,
  { id, paragraphId }: Pick<StudyMaterial, 'id' | 'paragraphId'>,
): void {
  // A new list would make Vue render the paragraph again, so it is only created if necessary.
  if (tiles[paragraphId]?.some((view) => view.id === id))
    tiles[paragraphId] = removeById(tiles[paragraphId], id)
}

/** Shows a new or changed material. A note can have moved to the other side of its paragraph. */
function showTile(state: StudyState, material: StudyMaterial): void {
  const view = createParagraphMaterial(material.type, material)
  // Without a view there is nothing to show, and the tiles on both sides stay as they are.
  if (!view) return
  // A material without this property passes undefined. removeExercise relies on this leading to
  // `afterParaMaterials`.
  const position = 'position' in material ? material.position : undefined
  const side = getStateMaterialPositionByPosition(position)
  const otherSide = side === 'beforeParaMaterials' ? 'afterParaMaterials' : 'beforeParaMaterials'
  // Without this, a note that has moved would be shown twice. If it was before its paragraph and
  // is now after it, its tile leaves `beforeParaMaterials` here and is appended to
  // `afterParaMaterials` below.
  removeTile(state[otherSide], material)
  // A tile that stays on its side keeps its place in the list, so an edit does not reorder the
  // paragraph's tiles.
  state[side][material.paragraphId] = replaceOrAppend(state[side][material.paragraphId], view)
}

/**
 * The caller knows only the id, so this searches the given kind in every book and paragraph. An id
 * that is not found changes nothing.
 */
function removeExercise(
  state: StudyState,
  kind: 'essayTask' | 'quizes' | 'flashcards',
  { id }: WithId,
): void {
  for (const book of Object.values(state.materials)) {
    const materials: MaterialsByParaId<StudyMaterial> = book[kind]
    // Object.entries returns a separate array of pairs, so assigning a new list to a key inside
    // the loop does not affect the iteration.
    for (const [paragraphId, list] of Object.entries(materials)) {
      if (!list.some((material) => material.id === id)) continue
      materials[paragraphId] = removeById(list, id)
      // Exercises are always shown after their paragraph. Only notes can be before it.
      removeTile(state.afterParaMaterials, { id, paragraphId })
    }
  }
}

/**
 * Reads the clock once, so that a new test has exactly the same creation and modification time.
 */
const createTestSource = ({ bookId, paraId, testId }: NewTest) => {
  const now = Date.now()
  return { _id: testId, publicationId: bookId, locator: paraId, createdAt: now, modifiedAt: now }
}

/**
 * The book comes from the request, not from the note. Tests and essay tasks name their book
 * themselves, in `publicationId`.
 */
function putParaNote(state: StudyState, note: ParaNoteMaterial, { bookId }: MaterialsRequest): void {
  putMaterial(getOrCreateBookMaterials(state, bookId).paragraphNotes, note)
  showTile(state, note)
}

function putTest(state: StudyState, test: QuizMaterial | FlashcardMaterial): void {
  const { quizes, flashcards } = getOrCreateBookMaterials(state, test.publicationId)
  // Checking the type also narrows the union, so each list receives only its own class of
  // material.
  if (test.type === MaterialTypes.QUIZ) putMaterial(quizes, test)
  else putMaterial(flashcards, test)
  showTile(state, test)
}

function putEssayTask(state: StudyState, { essay }: { essay: EssayTaskMaterial }): void {
  putMaterial(getOrCreateBookMaterials(state, essay.publicationId).essayTask, essay)
  showTile(state, essay)
}

/** Updates an edited test. Adds it again if loading has removed it from the store in the meantime. */
function changeTest(state: StudyState, { test }: { test: TestEditorView }): void {
  // Must be read before putTest replaces the stored entry. If the test is no longer in the store,
  // the time is undefined.
  const modifiedAt = getTimeAfter(findExercise(state.materials, test.id)?.modifiedAt)
  putTest(state, prepareTest(test, test.bookId, modifiedAt))
}

/**
 * Mutations of `MaterialsStore` for study materials. A change of a material also updates its tile, which shows it
 * before or after its paragraph.
 */
export const studyMutations = {
  // A commit without a payload passes undefined, so the default resets the state to an empty book.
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
  /** Replaces all materials of a book. Does not update their tiles. */
  addAllMaterials(
    state: StudyState,
    { materials, bookId }: { materials: StoredStudyMaterials; bookId: string },
  ): void {
    // Materials that the book had before are dropped, not merged with the new ones.
    state.materials[bookId] = createBookMaterials(materials)
  },
  // Leaves the tiles and `tiledBook` alone. They have their own mutations.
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
  /** `paraNoteToDelete` is marked as deleted. It stays in the store, because the server must receive the deletion. */
  deleteParaNote(
    state: StudyState,
    { paraNoteToDelete, reqParams }: { paraNoteToDelete: ParaNoteMaterial; reqParams: MaterialsRequest },
  ): void {
    putMaterial(getOrCreateBookMaterials(state, reqParams.bookId).paragraphNotes, paraNoteToDelete)
    // The tile is removed from both sides, so the result does not depend on the position in the
    // deleted note. removeTile does nothing on the side where the note has no tile.
    removeTile(state.beforeParaMaterials, paraNoteToDelete)
    removeTile(state.afterParaMaterials, paraNoteToDelete)
  },

  addEssayTask: putEssayTask,
  changeEssayTask: putEssayTask,
  deleteEssayTask: (state: StudyState, { essay }: { essay: WithId }): void =>
    removeExercise(state, 'essayTask', essay),

  // The new quiz gets only its ids and times here. Its content comes later, through changeQuiz or
  // setTestQuestions.
  addQuiz: (state: StudyState, test: NewTest): void =>
    putTest(state, new QuizMaterial(createTestSource(test))),
  addFlashcard: (state: StudyState, test: NewTest): void =>
    putTest(state, new FlashcardMaterial(createTestSource(test))),
  changeQuiz: changeTest,
  changeFlashcard: changeTest,
  deleteQuiz: (state: StudyState, { quizToDelete }: { quizToDelete: WithId }): void =>
    removeExercise(state, 'quizes', quizToDelete),
  deleteFlashcard: (state: StudyState, { flashcardToDelete }: { flashcardToDelete: WithId }): void =>
    removeExercise(state, 'flashcards', flashcardToDelete),
  /** Changes `test` itself, so it must be the object in the store. */
  setTestQuestions(
    _state: StudyState,
    { test, questions }: { test: QuizMaterial | FlashcardMaterial; questions?: RawQuestion[] },
  ): void {
    test.changeTestQuestions(questions)
  },
  // These questions are compared by `_id`, not by `id` as materials are, so removeById cannot be
  // used.
  removeVocabularyQuestion(state: StudyState, questionId: string): void {
    state.vocabularyQuestions = state.vocabularyQuestions.filter(({ _id }) => _id !== questionId)
  },
}
