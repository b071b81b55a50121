import type { Component } from 'vue'
import type { IconName } from '@/controls/icons/icons'
import type { MenuState } from '@/reader/selection/menu/MenuState'
import type { MenuActionContext } from '@/reader/selection/menu/MenuActionContext'

type Rule = (facts: MenuState) => boolean

/** One entry of the selection menu. Without a rule it is always shown, and can always be pressed. */
export interface MenuControl {
  id: string
  testId: string
  icon: IconName
  /** A message key. */
  label: string
  /** A guest is asked to sign in. */
  requiresSignIn?: boolean
  isVisible?: Rule
  disabled?: Rule
  /** Looks disabled, and says why when it is pressed. */
  disableIcon?: Rule
  disabledMessage?: string
  /** Says what has failed; else the toaster has its own words. */
  failureMessage?: string
  /** The name that the press is counted under. */
  analyticsLabel?: string
  /** Stands in place of the plain button and does everything itself. */
  component?: () => Component | null
  /** Runs when the menu opens. */
  preload?: (selection: MenuActionContext) => Promise<unknown>
  run?: (selection: MenuActionContext, facts: MenuState) => unknown
}
