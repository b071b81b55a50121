import type { MenuControl } from '@/reader/selection/menu/MenuControl'
import { ContextMenuTypes, menuControls, type ContextMenuType } from '@/reader/selection/menu/menuControls'
import type { MenuState } from '@/reader/selection/menu/MenuState'

export interface ContextMenuItem {
  id: string
  controlName: ContextMenuType
  isVisible: boolean
  disabled: boolean
  disableIcon: boolean
}

export function createMenuItemByType(controlName: ContextMenuType, facts: MenuState): ContextMenuItem {
  const control: MenuControl = menuControls[controlName]
  return {
    id: control.id,
    controlName,
    isVisible: control.isVisible?.(facts) ?? true,
    disabled: control.disabled?.(facts) ?? false,
    disableIcon: control.disableIcon?.(facts) ?? false,
  }
}

export const createMenuItems = (facts: MenuState): ContextMenuItem[] =>
  ContextMenuTypes.map((name) => createMenuItemByType(name, facts)).filter(({ isVisible }) => isVisible)
