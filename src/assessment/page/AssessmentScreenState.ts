import type { Component } from 'vue'

interface ScreenImages {
  /** For wide screens. */
  wide: string
  /** For narrow screens. */
  small: string
}

interface ScreenButton {
  /** The type of the `assessmentEvent` that a click emits. */
  eventType: string
  label: string
  isDisabled?: boolean
  isLoading?: boolean
}

/** The content of a screen of the assessment. No screen uses `info`, `secondaryButton` or `isDisabled` yet. */
export interface AssessmentScreenState {
  cssClass?: string
  /** Replaces the texts, images and buttons. */
  component?: Component
  /** Is displayed below the texts. */
  additionalComponent?: Component
  title?: string
  description?: string
  info?: string
  images: ScreenImages
  /** A second block of text with an image. */
  additionalContent?: { title: string; description: string; image: string; background: string }
  isSuggestedBooksShown?: boolean
  isFeedbackFormShown?: boolean
  primaryButton?: ScreenButton
  secondaryButton?: ScreenButton
}
