import { AssessmentEvents } from '@/assessment/AssessmentEvents'
import { AssessmentStates, type AssessmentState } from '@/assessment/AssessmentStates'
import AssessmentHistory from '@/assessment/entry/AssessmentHistory.vue'
import type { AssessmentScreenState } from '@/assessment/page/AssessmentScreenState'
import wideImage from '@/assessment/images/assessment.svg'
import smallImage from '@/assessment/images/assessmentSmall.svg'
import successImage from '@/assessment/images/success.svg'
import successBackground from '@/assessment/images/successBackground.svg'
import AssessmentPlayer from '@/assessment/player/AssessmentPlayer.vue'
import { AppPictures } from '@/controls/pictures/AppPictures'
import type { ReadStore } from '@/core/store'
import { localize } from '@/i18n/LocalizationService'

const createStartButton = (isLoading: boolean) => ({
  eventType: AssessmentEvents.START_TEST,
  label: localize('VocabularyAssessment.Welcome.Button.label'),
  isLoading,
})

/**
 * Returns a message with values. Its placeholders have the form "<level>", which `localize` does not replace.
 * `localizeMarkup` replaces them, but returns markup, and this page shows plain text.
 */
const localizeWithValues = (key: string, values: Record<string, string | number | undefined>): string =>
  Object.entries(values).reduce(
    (text, [name, value]) => text.replace(`<${name}>`, String(value)),
    localize(key),
  )

/**
 * Creates the screen at the end of an assessment. It shows the level that the user has reached, whether or not they
 * have passed any level in this assessment.
 */
const createResultScreen = ({ getters }: ReadStore): AssessmentScreenState => ({
  cssClass: '-success',
  images: { wide: AppPictures.picFlyingBooks, small: AppPictures.picFlyingBooks },
  title: localizeWithValues('VocabularyAssessment.passed.successful.contentTitle', {
    level: getters['AssessmentStore/getPassedBookLevel'],
  }),
  description: localizeWithValues('VocabularyAssessment.passed.successful.contentMessage', {
    words: getters['AssessmentStore/getMasteryLevel'],
  }),
  additionalContent: {
    title: localize('VocabularyAssessment.passed.successful.additionalTitle'),
    description: localize('VocabularyAssessment.passed.successful.additionalDescription'),
    image: successImage,
    background: successBackground,
  },
  isSuggestedBooksShown: getters['LibraryStore/getSuggestedBooks'].length > 0,
  isFeedbackFormShown: true,
})

/** Returns the title for the toolbar. Only the screen with the questions has one. */
export function createToolbarTitle(
  state: AssessmentState | null,
  { getters }: ReadStore,
): string | undefined {
  if (state !== AssessmentStates.ASSESSMENT_IN_PROCESS) return undefined
  // The label contains the current and the last level, for example "4/12".
  const [level, maxLevel] = (getters['AssessmentStore/getAssessmentLevelLabel'] ?? '').split('/')
  return localizeWithValues('VocabularyAssessment.AssessmentPlayer.Header.label', { level, maxLevel })
}

/** Returns the content of a screen. Until the results have loaded, the state is null, and there is only the image. */
export function createScreenState(
  state: AssessmentState | null,
  store: ReadStore,
  isStarting: boolean,
): AssessmentScreenState {
  const screen = { images: { wide: wideImage, small: smallImage } }
  switch (state) {
    case AssessmentStates.WELCOME:
      return {
        ...screen,
        title: localize('VocabularyAssessment.Welcome.title'),
        description: localize('VocabularyAssessment.Welcome.description'),
        primaryButton: createStartButton(isStarting),
      }
    case AssessmentStates.ASSESSMENT_RETAKE_ALLOWED:
      return {
        ...screen,
        title: localize('VocabularyAssessment.retake.allowed.contentTitle'),
        description: localize('VocabularyAssessment.retake.allowed.contentMessage'),
        additionalComponent: AssessmentHistory,
        primaryButton: createStartButton(isStarting),
      }
    case AssessmentStates.ASSESSMENT_IN_PROCESS:
      return { ...screen, component: AssessmentPlayer }
    case AssessmentStates.ASSESSMENT_COMPLETED_SUCCESSFULLY:
    case AssessmentStates.ASSESSMENT_COMPLETED_UNSUCCESSFULLY:
      return createResultScreen(store)
    case AssessmentStates.ASSESSMENT_MAX_BOOK_LEVEL_REACHED:
      return {
        ...screen,
        title: localize('VocabularyAssessment.maxBookLevelReached.contentTitle'),
        additionalComponent: AssessmentHistory,
        primaryButton: {
          // An event, although it is listed with the states.
          eventType: AssessmentStates.OPEN_LIBRARY,
          label: localize('VocabularyAssessment.maxBookLevelReached.primary.label'),
        },
      }
    default:
      return screen
  }
}
