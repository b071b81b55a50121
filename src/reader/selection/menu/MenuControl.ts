import type { Component } from 'vue'
import type { IconName } from '@/controls/icons/icons'
import type { MenuFacts } from '@/reader/selection/menu/MenuFacts'
import type { MenuSelection } from '@/reader/selection/menu/MenuSelection'

type Rule = (facts: MenuFacts) => boolean

/** One entry of the selection menu. Without a rule it is always shown, and can always be pressed. */
export interface MenuControl {
  id: string
  testId: string
  icon: IconName
  /** A message key. */
  label: string
  /** A guest is asked to sign in. */
  isForUsers?: boolean
  isVisible?: Rule
  disabled?: Rule
  /** Looks disabled, and says why when it is pressed. */
  disableIcon?: Rule
  disabledMessage?: string
  /** Says what has failed; else the toaster has its own words. */
  failureMessage?: string
  /** The name that the press is counted under. */
  trackedAs?: string
  /** Stands in place of the plain button and does everything itself. */
  component?: () => Component | null
  /** Runs when the menu opens. */
  prepare?: (selection: MenuSelection) => Promise<unknown>
  press?: (selection: MenuSelection, facts: MenuFacts) => unknown
}
