import type { ToolbarContext } from '@/layouts/toolbar/ToolbarContext'
import {
  toolbarItemRules,
  type ToolbarItemId,
  type ToolbarItemRule,
} from '@/layouts/toolbar/toolbarItemRules'

export interface ToolbarItem extends Pick<ToolbarItemRule, 'controlName' | 'customClass' | 'attrs'> {
  id: ToolbarItemId
  isActive: boolean
}

/** The items of a group that belong on the screen. */
export const listToolbarItems = (ids: ToolbarItemId[], context: ToolbarContext): ToolbarItem[] =>
  ids.flatMap((id) => {
    const rule: ToolbarItemRule = toolbarItemRules[id]
    if (rule.isDestroyed(context)) return []
    const { controlName, customClass, attrs, activeIn } = rule
    return {
      id,
      controlName,
      customClass,
      attrs,
      isActive: activeIn?.some((state) => state === context.appState) ?? false,
    }
  })
