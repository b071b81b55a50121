/*
 * Turns the item ids of one toolbar group into the data for rendering them, in the same order, by
 * asking the rule of each id about the context.
 */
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

/** Returns the items that are visible in this context. */
export const listToolbarItems = (ids: ToolbarItemId[], context: ToolbarContext): ToolbarItem[] =>
  ids.flatMap((id) => {
    // The wider type is needed because `satisfies` keeps the exact shape of each rule, and some
    // lack `attrs` or `activeRoutes`.
    const rule: ToolbarItemRule = toolbarItemRules[id]
    if (rule.isHidden(context)) return []
    const { controlName, customClass, attrs, activeRoutes } = rule
    return {
      id,
      controlName,
      customClass,
      attrs,
      isActive: activeRoutes?.some((name) => name === context.appState) ?? false,
    }
  })
