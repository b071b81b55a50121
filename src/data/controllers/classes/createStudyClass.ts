import { StudyProjectConfigService } from '@/core/utilities/StudyProjectConfigService'
import type { StudyClassDocument } from '@/data/documents/UserDocuments'

const REQUIRED_FIELDS = ['publicationId', 'publicationType'] as const
/** Half an hour, in ms. */
const EXPECTED_DURATION = 1800000

/** Creates the default document of a new study class. The user is its only teacher, and there are no students. */
export function createStudyClass(
  studyClass: Partial<StudyClassDocument>,
  classId: string,
  owner: string,
): Partial<StudyClassDocument> {
  const missing = REQUIRED_FIELDS.filter((field) => !(field in studyClass))
  if (missing.length) {
    const received = JSON.stringify(studyClass)
    throw new Error(
      `Does not get required field ${missing.join(', ')} in studyClassDiff: ${received}, for create default study class`,
    )
  }
  const { studyClassStatus, classTeacherActionTypeEnum } = StudyProjectConfigService.getStudyProjectConfig()
  const now = Date.now()
  const { classWasCreatedByTeacher } = classTeacherActionTypeEnum
  return {
    type: 'StudyClass',
    classId,
    registeredAt: now,
    modifiedAt: now,
    classType: 'Institutional',
    // The name and the description are message keys.
    name: 'StudyClass.newStudyProject',
    description: 'thisProjectWasCreatedForStudying',
    studyWeekDays: StudyProjectConfigService.getDaysOfWeek(),
    allowDiscussions: false,
    allowSkipBooks: false,
    expectedDuration: EXPECTED_DURATION,
    teachers: {
      [owner]: {
        registeredAt: now,
        modifiedAt: now,
        active: true,
        actions: [{ performedAt: now, actionType: classWasCreatedByTeacher, comment: '' }],
      },
    },
    status: studyClassStatus.active,
  }
}
