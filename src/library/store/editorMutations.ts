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

/** The mutations for editors. They change the catalogue after the server has saved an editor's change. */
export const editorMutations = {
  addStudyGuide: (state: LibraryState, { rawStudyGuide }: { rawStudyGuide: RawPublication }): void =>
    addPublication(state, 'studyGuides', rawStudyGuide),
  addLibrarySet: (state: LibraryState, { rawLibrarySet }: { rawLibrarySet: RawPublication }): void =>
    addPublication(state, 'libraryset', rawLibrarySet),
  /** The catalogue `studyCourses` contains the study classes. */
  addStudyClass: (state: LibraryState, { studyClass }: { studyClass: RawPublication }): void =>
    addPublication(state, 'studyCourses', studyClass),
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
  /** Changes the status of a publication, not that of a material. */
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
