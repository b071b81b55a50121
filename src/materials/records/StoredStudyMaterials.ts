import type { StoredMaterial } from '@/data/documents/UserDocuments'
import type { EssayTaskSource } from '@/materials/records/EssayTaskMaterial'
import type { TestSource } from '@/materials/records/TestMaterial'

/** The stored notes and exercises of a study guide. A missing list counts as empty. */
export interface StoredStudyMaterials {
  /** The paragraph notes. */
  comments?: StoredMaterial[]
  essayTask?: EssayTaskSource[]
  /** The quizzes and sets of flashcards. */
  test?: (TestSource & { testType?: string })[]
}
