import type { Component } from 'vue'
import { AssessmentStates, type AssessmentState } from '@/assessment/AssessmentStates'
import AssessmentPlayer from '@/assessment/player/AssessmentPlayer.vue'
import { AppPictures } from '@/controls/pictures/AppPictures'
import type { ReadStore } from '@/core/store'
import { TimeDurationFormat } from '@/core/utilities/TimeDurationFormat'
import { localize } from '@/i18n/LocalizationService'
import { localizeMarkup } from '@/i18n/localizeMarkup'
import UserDataCollection from '@/session/aboutUser/UserDataCollection.vue'

/** The action of a button of the popup. `AssessmentContainer.vue` runs it. */
export type PopupAction = 'saveUserData' | 'start' | 'leave' | 'openSuggested' | 'openLibrary'

interface PopupButton {
  label: string
  action: PopupAction
  isDisabled?: boolean
}

/** The content of the popup in one state of the assessment. */
export interface PopupStep {
  /** By default, the title of the assessment. */
  headerTitle?: string
  /** Replaces the texts and the image. */
  component?: Component
  contentImage?: string
  contentTitle?: string
  contentMessage?: string
  hasHistory?: boolean
  hint?: string
  primary?: PopupButton
  secondary?: PopupButton
}

const MS_PER_HOUR = 3_600_000

const createStartButton = (): PopupButton => ({
  label: localize('VocabularyAssessment.before.initial.startTest.button'),
  action: 'start',
})

const createSuggestedBooksButton = (): PopupButton => ({
  label: localize('VocabularyAssessment.passed.openSuggested.button'),
  action: 'openSuggested',
})

/** Returns how long the user must read before the next assessment, as text. */
function formatTimeToRead({ getters }: ReadStore): string {
  const hours = getters['ProgressStore/getHoursRemainingBeforeAssessment']
  return TimeDurationFormat.timeDurationFilter(hours * MS_PER_HOUR, localize, 'short')
}

/** Creates the step at the end of an assessment. It is the same if the user has not passed any level. */
const createResultStep = ({ getters }: ReadStore): PopupStep => ({
  contentImage: AppPictures.picWin,
  contentTitle: localizeMarkup(
    'VocabularyAssessment.passed.successful.contentTitle',
    {},
    {
      level: getters['AssessmentStore/getPassedBookLevel'] ?? '',
    },
  ),
  contentMessage: localizeMarkup(
    'VocabularyAssessment.passed.successful.contentMessage',
    {},
    {
      words: getters['AssessmentStore/getMasteryLevel'] ?? '',
    },
  ),
  hint: localize('VocabularyAssessment.retakeInfo.additionalContentMessage'),
  primary: createSuggestedBooksButton(),
})

const stepCreators: Partial<Record<AssessmentState, (store: ReadStore) => PopupStep>> = {
  [AssessmentStates.USER_DATA_COLLECTION]: ({ getters }) => ({
    component: UserDataCollection,
    primary: {
      label: localize('VocabularyAssessment.continue'),
      action: 'saveUserData',
      isDisabled: !getters['UserStore/isUserSegmentationFormValid'] || !getters['ContextStore/isOnline'],
    },
  }),
  [AssessmentStates.ASSESSMENT_INITIAL_INTRO]: () => ({
    contentImage: AppPictures.picTest,
    contentTitle: localize('VocabularyAssessment.before.initial.contentTitle'),
    contentMessage: localize('VocabularyAssessment.before.initial.contentMessage'),
    hint: localize('VocabularyAssessment.info.additionalContentMessage'),
    primary: createStartButton(),
  }),
  [AssessmentStates.ASSESSMENT_RETAKE_ALLOWED]: () => ({
    contentImage: AppPictures.picTest,
    contentTitle: localize('VocabularyAssessment.retake.allowed.contentTitle'),
    contentMessage: localize('VocabularyAssessment.retake.allowed.contentMessage'),
    hasHistory: true,
    hint: localize('VocabularyAssessment.info.additionalContentMessage'),
    primary: createStartButton(),
  }),
  [AssessmentStates.ASSESSMENT_RETAKE_NOT_ALLOWED]: (store) => ({
    contentImage: AppPictures.picTime,
    contentTitle: localize('VocabularyAssessment.retake.notAllowed.contentTitle'),
    contentMessage: localizeMarkup(
      'VocabularyAssessment.retake.notAllowed.contentMessage',
      {},
      { time: formatTimeToRead(store) },
    ),
    hasHistory: true,
    hint: localize('VocabularyAssessment.retakeInfo.additionalContentMessage'),
    primary: createSuggestedBooksButton(),
  }),
  [AssessmentStates.ASSESSMENT_IN_PROCESS]: () => ({ component: AssessmentPlayer }),
  [AssessmentStates.ASSESSMENT_COMPLETED_SUCCESSFULLY]: createResultStep,
  [AssessmentStates.ASSESSMENT_COMPLETED_UNSUCCESSFULLY]: createResultStep,
  [AssessmentStates.ASSESSMENT_INTERRUPTED]: () => ({
    headerTitle: '',
    contentImage: AppPictures.picOff,
    contentTitle: localize('VocabularyAssessment.interrupt.contentTitle'),
    contentMessage: localize('VocabularyAssessment.interrupt.contentMessage'),
    primary: { label: localize('VocabularyAssessment.interrupt.primary.label'), action: 'start' },
    secondary: { label: localize('VocabularyAssessment.interrupt.secondary.label'), action: 'leave' },
  }),
  [AssessmentStates.ASSESSMENT_MAX_BOOK_LEVEL_REACHED]: () => ({
    contentImage: AppPictures.picTest,
    contentTitle: localize('VocabularyAssessment.maxBookLevelReached.contentTitle'),
    hasHistory: true,
    primary: {
      label: localize('VocabularyAssessment.maxBookLevelReached.primary.label'),
      action: 'openLibrary',
    },
  }),
}

/**
 * Returns the content of the popup. While the results are loading, the state is undefined, and the popup has only a
 * title.
 */
export const createPopupStep = (state: AssessmentState | undefined, store: ReadStore): PopupStep => ({
  headerTitle: store.getters['AssessmentStore/getHeaderTitle'],
  ...(state && stepCreators[state]?.(store)),
})
