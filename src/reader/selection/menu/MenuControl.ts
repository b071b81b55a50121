import type { Component } from 'vue'
import type { IconName } from '@/controls/icons/icons'
import type { MenuState } from '@/reader/selection/menu/MenuState'
import type { MenuActionContext } from '@/reader/selection/menu/MenuActionContext'

type Condition = (state: MenuState) => boolean

/** Defines an entry of the selection menu. Without conditions, it is always visible and enabled. */
export interface MenuControl {
  id: string
  testId: string
  icon: IconName
  /** A message key. */
  label: string
  /** If true, guests are asked to sign in. */
  requiresSignIn?: boolean
  isVisible?: Condition
  /** If true, the entry ignores clicks. */
  disabled?: Condition
  /** If true, the entry looks disabled. A click does not run it, but shows `disabledMessage`, if there is one. */
  disableIcon?: Condition
  /** A message key. */
  disabledMessage?: string
  /** The message key for a failed action. By default, the toaster shows a general message. */
  failureMessage?: string
  /** The name under which clicks are counted. Without it, they are not counted. */
  analyticsLabel?: string
  /** A component that replaces the usual button and handles clicks itself. */
  component?: () => Component | null
  /** Called when the menu opens, to load what `run` will need. */
  preload?: (context: MenuActionContext) => Promise<unknown>
  run?: (context: MenuActionContext, state: MenuState) => unknown
}
