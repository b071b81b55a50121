import type { Component } from 'vue'
import type { IconName } from '@/controls/icons/icons'
import type { StudyClassDraft } from '@/materials/courses/StudyClassDraft'
import CourseContent from '@/materials/courses/wizard/CourseContent.vue'
import CourseDuration from '@/materials/courses/wizard/CourseDuration.vue'
import CourseInfo from '@/materials/courses/wizard/CourseInfo.vue'

export interface CourseStep {
  /** The message key of the title. */
  label: string
  icon: IconName
  component: Component
  /** A CSS class for the content of the popup. With "step-two", each column scrolls separately. */
  contentClass?: string
  /** Whether everything that the step requires has been entered. */
  isValid: (studyClass: StudyClassDraft) => boolean
}

/** The steps in which the user creates a study class. */
export const courseSteps: CourseStep[] = [
  {
    label: 'CreateStudyProject.wizard.step1.title',
    icon: 'ico-info-app',
    component: CourseInfo,
    isValid: ({ name }) => name.length > 0,
  },
  {
    label: 'CreateStudyProject.wizard.step2.title',
    icon: 'ico-book-empty',
    component: CourseContent,
    contentClass: 'step-two',
    isValid: ({ publicationId }) => publicationId !== null,
  },
  {
    label: 'CreateStudyProject.wizard.step3.title',
    icon: 'ico-controls',
    component: CourseDuration,
    isValid: ({ studyWeekDays }) => studyWeekDays.length > 0,
  },
]
