import { AssessmentEvents } from '@/assessment/AssessmentEvents'
import { AssessmentStates, type AssessmentState } from '@/assessment/AssessmentStates'
import AssessmentHistory from '@/assessment/entry/AssessmentHistory.vue'
import type { AssessmentScreenState } from '@/assessment/page/AssessmentScreenState'
import picture from '@/assessment/images/assessment.svg'
import smallPicture from '@/assessment/images/assessmentSmall.svg'
import successPicture from '@/assessment/images/success.svg'
import successBackground from '@/assessment/images/successBackground.svg'
import AssessmentPlayer from '@/assessment/player/AssessmentPlayer.vue'
import { AppPictures } from '@/controls/pictures/AppPictures'
import type { ReadStore } from '@/core/store'
import { localize } from '@/i18n/LocalizationService'

const startButton = (isLoading: boolean) => ({
  eventType: AssessmentEvents.START_TEST,
  label: localize('VocabularyAssessment.Welcome.Button.label'),
  isLoading,
})

/** The texts are shown as text, so the words in angle brackets are filled in place. */
const fill = (key: string, words: Record<string, string | number | undefined>): string =>
  Object.entries(words).reduce((text, [name, word]) => text.replace(`<${name}>`, String(word)), localize(key))

const describeResult = ({ getters }: ReadStore): Omit<AssessmentScreenState, 'picture'> => ({
  cssClass: '-success',
  title: fill('VocabularyAssessment.passed.successful.contentTitle', {
    level: getters['AssessmentStore/getPassedBookLevel'],
  }),
  description: fill('VocabularyAssessment.passed.successful.contentMessage', {
    words: getters['AssessmentStore/getMasteryLevel'],
  }),
  additionalContent: {
    title: localize('VocabularyAssessment.passed.successful.additionalTitle'),
    description: localize('VocabularyAssessment.passed.successful.additionalDescription'),
    picture: successPicture,
    background: successBackground,
  },
  isSuggestedBooksShown: getters['LibraryStore/getSuggestedBooks'].length > 0,
})

/** The title of the toolbar while the test goes on. */
export function createPageHeader(state: AssessmentState | null, { getters }: ReadStore): { title?: string } {
  if (state !== AssessmentStates.ASSESSMENT_IN_PROCESS) return {}
  const [level, maxLevel] = (getters['AssessmentStore/getAssessmentLevelLabel'] ?? '').split('/')
  return { title: fill('VocabularyAssessment.AssessmentPlayer.Header.label', { level, maxLevel }) }
}

/** Only the picture until it is known what the reader may do. */
export function createScreenState(
  state: AssessmentState | null,
  store: ReadStore,
  isTestLoading = false,
): AssessmentScreenState {
  const screen = { picture: { wide: picture, small: smallPicture } }
  switch (state) {
    case AssessmentStates.WELCOME:
      return {
        ...screen,
        title: localize('VocabularyAssessment.Welcome.title'),
        description: localize('VocabularyAssessment.Welcome.description'),
        primaryButton: startButton(isTestLoading),
      }
    case AssessmentStates.ASSESSMENT_RETAKE_ALLOWED:
      return {
        ...screen,
        title: localize('VocabularyAssessment.retake.allowed.contentTitle'),
        description: localize('VocabularyAssessment.retake.allowed.contentMessage'),
        additionalComponent: AssessmentHistory,
        primaryButton: startButton(isTestLoading),
      }
    case AssessmentStates.ASSESSMENT_IN_PROCESS:
      return { ...screen, component: AssessmentPlayer }
    case AssessmentStates.ASSESSMENT_COMPLETED_SUCCESSFULLY:
    case AssessmentStates.ASSESSMENT_COMPLETED_UNSUCCESSFULLY: {
      const { picFlyingBooks } = AppPictures
      return { ...describeResult(store), picture: { wide: picFlyingBooks, small: picFlyingBooks } }
    }
    case AssessmentStates.ASSESSMENT_MAX_BOOK_LEVEL_REACHED:
      return {
        ...screen,
        title: localize('VocabularyAssessment.maxBookLevelReached.contentTitle'),
        additionalComponent: AssessmentHistory,
        primaryButton: {
          eventType: AssessmentStates.OPEN_LIBRARY,
          label: localize('VocabularyAssessment.maxBookLevelReached.primary.label'),
        },
      }
    default:
      return screen
  }
}
