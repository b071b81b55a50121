import type { StoredMaterial } from '@/data/documents/UserDocuments'
import type { EssayTaskSource } from '@/materials/records/EssayTaskMaterial'
import type { TestSource } from '@/materials/records/TestMaterial'

/** As they are stored; a list that is missing counts as empty. */
export interface StoredStudyMaterials {
  comments?: StoredMaterial[]
  essayTask?: EssayTaskSource[]
  test?: (TestSource & { testType?: string })[]
}
