import { StudyProjectConfigService } from '@/core/utilities/StudyProjectConfigService'
import type { StudyClassDocument } from '@/data/documents/UserDocuments'

const REQUIRED = ['publicationId', 'publicationType'] as const
const EXPECTED_DURATION = 1800000

/** A class that only its teacher attends yet. */
export function createStudyClass(
  studyClass: Partial<StudyClassDocument>,
  classId: string,
  owner: string,
): Partial<StudyClassDocument> {
  const missing = REQUIRED.filter((field) => !(field in studyClass))
  if (missing.length) {
    const given = JSON.stringify(studyClass)
    throw new Error(
      `Does not get required field ${missing.join(', ')} in studyClassDiff: ${given}, for create default study class`,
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
