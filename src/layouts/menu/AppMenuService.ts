import type { Router } from 'vue-router'
import { emptyMenuItem, type MenuItem } from '@/controls/menus/MenuItem'
import type { AppStore } from '@/core/store'
import { localize } from '@/i18n/LocalizationService'
import type { ApplicationMenuItem } from '@/layouts/menu/ApplicationMenuItems'
import { createMenuClickHandler } from '@/layouts/menu/createMenuClickHandler'
import type { MenuContext } from '@/layouts/menu/MenuContext'
import { menuItemRules } from '@/layouts/menu/menuItemRules'

let clickHandler: ReturnType<typeof createMenuClickHandler> | undefined

function handleClick(id: ApplicationMenuItem): Promise<unknown> {
  if (!clickHandler) throw new Error('`AppMenuService.init` must be called before a click on the menu')
  return clickHandler(id)
}

function createMenuItem(id: ApplicationMenuItem, context: MenuContext): MenuItem {
  const { icon, testId, isVisible, isDisabled, getDetails } = menuItemRules[id]
  return {
    ...emptyMenuItem,
    id,
    label: localize(`ApplicationMenuItem.${id}.label`),
    icon: typeof icon === 'function' ? icon(context) : icon,
    isVisible: isVisible(context),
    disabled: isDisabled?.(context) ?? false,
    autoTestId: testId ?? false,
    handler: () => handleClick(id),
    ...getDetails?.(context),
  }
}

/** Creates the entries of the application menu. */
export const AppMenuService = {
  /** Only the first call has an effect, because the application has one store. */
  init({ router, store }: { router: Router; store: AppStore }): void {
    clickHandler ??= createMenuClickHandler(store, router)
  },
  createMenuItem,
  /** Returns the entries with these ids. Callers must remove the invisible ones. */
  createMenuSections: (ids: ApplicationMenuItem[], context: MenuContext): MenuItem[] =>
    ids.map((id) => createMenuItem(id, context)),
}
