import type { Component } from 'vue'

interface ScreenImages {
  /** For wide and for narrow screens. */
  wide: string
  small: string
}

interface ScreenButton {
  /** The event that a press sends. */
  eventType: string
  label: string
  isDisabled?: boolean
  isLoading?: boolean
}

/** What one screen of the test holds. */
export interface AssessmentScreenState {
  cssClass?: string
  /** Shown in place of texts and pictures. */
  component?: Component
  /** Shown below the texts. */
  additionalComponent?: Component
  title?: string
  description?: string
  info?: string
  picture: ScreenImages
  /** A second block, and the form for feedback at the end. */
  additionalContent?: { title: string; description: string; picture: string; background: string }
  isSuggestedBooksShown?: boolean
  primaryButton?: ScreenButton
  secondaryButton?: ScreenButton
}
