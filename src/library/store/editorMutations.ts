import type { PublicationStatus } from '@/core/constants/publications/PublicationStatuses'
import type { VisibilityStatus } from '@/core/constants/publications/VisibilityStatuses'
import type { RawPublication } from '@/library/records/PublicationFields'
import { addPublication, replacePublication, setPublicationFields } from '@/library/store/catalogueChanges'
import type { LibraryState } from '@/library/store/LibraryState'

/** The fields of a syllabus that an editor can change. */
export interface EditedSyllabus {
  _id: string
  name: string
  readingTime: number
  difficulty: string
  description: string
}

/**
 * The mutations for editors. They change the catalogue after the server has saved an editor's change.
 *
 * Two names are easily confused: the payload `studyCourse` is a syllabus, while the catalogue `studyCourses` contains
 * the study classes.
 */
export const editorMutations = {
  addStudyGuide: (state: LibraryState, { rawStudyGuide }: { rawStudyGuide: RawPublication }): void =>
    addPublication(state, 'studyGuides', rawStudyGuide),
  addLibrarySet: (state: LibraryState, { rawLibrarySet }: { rawLibrarySet: RawPublication }): void =>
    addPublication(state, 'libraryset', rawLibrarySet),
  addStudyClass: (state: LibraryState, { studyClass }: { studyClass: RawPublication }): void =>
    addPublication(state, 'studyCourses', studyClass),
  /**
   * Replaces the original of a library set with `rawLibraryView`, the version from its copy. `updateStudyGuide` does
   * the same for study guides.
   */
  actualizeLibrarySet(
    state: LibraryState,
    { originalId, rawLibraryView }: { originalId: string; rawLibraryView: RawPublication },
  ): void {
    replacePublication(state, originalId, rawLibraryView)
  },
  updateStudyGuide(
    state: LibraryState,
    { studyGuideId, studyGuide }: { studyGuideId: string; studyGuide: RawPublication },
  ): void {
    replacePublication(state, studyGuideId, studyGuide)
  },
  updateStudyGuideCopyId(
    state: LibraryState,
    { studyGuideId, studyGuideCopyId }: { studyGuideId: string; studyGuideCopyId: string },
  ): void {
    setPublicationFields(state, studyGuideId, { studyGuideCopyId })
  },
  /** Sets whether a study guide, a syllabus or a library set is a draft, published or unpublished. */
  updatedMaterialStatus(
    state: LibraryState,
    { publicationId, status }: { publicationId: string; status: PublicationStatus },
  ): void {
    setPublicationFields(state, publicationId, { publicationStatus: status })
  },
  updatePublicationAccessStatus(
    state: LibraryState,
    {
      publicationId,
      publicationAccessStatus: accessStatus,
    }: { publicationId: string; publicationAccessStatus: VisibilityStatus },
  ): void {
    setPublicationFields(state, publicationId, { accessStatus })
  },
  actualizeSyllabus(state: LibraryState, { studyCourse }: { studyCourse: EditedSyllabus }): void {
    const { _id, name, readingTime, difficulty, description } = studyCourse
    setPublicationFields(state, _id, { name, readingTime, difficulty: Number(difficulty), description })
  },
}
