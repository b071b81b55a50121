import type { Component } from 'vue'

/** The settings for one step of a popup. The only popup with several steps is `Connect`, which ignores some of them. */
interface PopupStateSettings {
  headerTitle: string | null
  primaryLabel: string
  primaryFooterHandler: (() => unknown) | null
  primaryFooterHandlerDisabled: boolean
  secondaryLabel: string
  secondaryFooterHandler: (() => unknown) | null
  secondaryFooterHandlerDisabled: boolean
  /** Shown instead of the content, which consists of an image, a title and a message. */
  component: Component | null
  /** The name of the step. */
  state: string | null
  contentImage: string | null
  contentTitle: string
  contentMessage: string
  additionalContentMessage: string
  additionalContentComponent: Component | null
}

const emptySettings: PopupStateSettings = {
  headerTitle: null,
  primaryLabel: '',
  primaryFooterHandler: null,
  primaryFooterHandlerDisabled: false,
  secondaryLabel: '',
  secondaryFooterHandler: null,
  secondaryFooterHandlerDisabled: false,
  component: null,
  state: null,
  contentImage: null,
  contentTitle: '',
  contentMessage: '',
  additionalContentMessage: '',
  additionalContentComponent: null,
}

type Setters = {
  [Field in keyof PopupStateSettings as `set${Capitalize<Field>}`]: (
    value: PopupStateSettings[Field],
  ) => PopupState
}

export type PopupState = PopupStateSettings & Setters

/** Creates the settings for one step. The setters can be chained. */
export function createState(initial: Partial<PopupStateSettings> = {}): PopupState {
  const state = { ...emptySettings, ...initial } as PopupState
  const setters = Object.keys(emptySettings).map((field) => [
    `set${field[0]!.toUpperCase()}${field.slice(1)}`,
    {
      // Changes `this`, not `state`: Vue only notices changes to the reactive proxy.
      value(this: PopupState, value: unknown) {
        return Object.assign(this, { [field]: value })
      },
    },
  ])
  return Object.defineProperties(state, Object.fromEntries(setters))
}
