import type { Component } from 'vue'

interface PopupSettings {
  headerTitle: string | null
  primaryLabel: string
  primaryFooterHandler: (() => unknown) | null
  primaryFooterHandlerDisabled: boolean
  secondaryLabel: string
  secondaryFooterHandler: (() => unknown) | null
  secondaryFooterHandlerDisabled: boolean
  component: Component | null
  state: string | null
  contentImage: string | null
  contentTitle: string
  contentMessage: string
  additionalContentMessage: string
  additionalContentComponent: Component | null
}

const emptySettings: PopupSettings = {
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
  [Field in keyof PopupSettings as `set${Capitalize<Field>}`]: (value: PopupSettings[Field]) => PopupState
}

export type PopupState = PopupSettings & Setters

/** Creates the settings for one step of a popup with several steps. The setters can be chained. */
export function createState(initial: Partial<PopupSettings> = {}): PopupState {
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
