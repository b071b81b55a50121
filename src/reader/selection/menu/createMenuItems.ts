import type { MenuControl } from '@/reader/selection/menu/MenuControl'
import { ContextMenuTypes, menuControls, type ContextMenuType } from '@/reader/selection/menu/menuControls'
import type { MenuState } from '@/reader/selection/menu/MenuState'

/** An entry of the selection menu with its current state. */
export interface ContextMenuItem {
  id: string
  controlName: ContextMenuType
  isVisible: boolean
  disabled: boolean
  /** Whether the entry looks disabled, but explains itself after a click. */
  disableIcon: boolean
}

function createMenuItem(controlName: ContextMenuType, state: MenuState): ContextMenuItem {
  const control: MenuControl = menuControls[controlName]
  return {
    id: control.id,
    controlName,
    isVisible: control.isVisible?.(state) ?? true,
    disabled: control.disabled?.(state) ?? false,
    disableIcon: control.disableIcon?.(state) ?? false,
  }
}

/** Returns the visible entries, in the order of the menu. */
export const createMenuItems = (state: MenuState): ContextMenuItem[] =>
  ContextMenuTypes.map((name) => createMenuItem(name, state)).filter(({ isVisible }) => isVisible)
