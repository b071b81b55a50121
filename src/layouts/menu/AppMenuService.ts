import type { Router } from 'vue-router'
import { getMenuItemBuilder, type MenuItem } from '@/controls/menus/MenuItem'
import type { AppStore } from '@/core/store'
import { localize } from '@/i18n/LocalizationService'
import { ApplicationMenuItems, type ApplicationMenuItem } from '@/layouts/menu/ApplicationMenuItems'
import { createMenuClickHandler } from '@/layouts/menu/createMenuClickHandler'
import type { MenuContext } from '@/layouts/menu/MenuContext'
import { menuItemRules } from '@/layouts/menu/menuItemRules'

let handleClick: ReturnType<typeof createMenuClickHandler> | undefined

function createMenuItem(id: ApplicationMenuItem, context: MenuContext): MenuItem {
  const rule = menuItemRules[id]
  const item = getMenuItemBuilder()
    .setId(id)
    .setLabel(localize(`ApplicationMenuItem.${id}.label`))
    .setIcon(typeof rule.icon === 'function' ? rule.icon(context) : rule.icon)
    .setIsVisible(rule.isVisible(context))
    .setDisabled(rule.isDisabled?.(context) ?? false)
    .setHandler(() => handleClick?.(id))
  if (rule.testId) item.setAutoTestId(rule.testId)
  if (id === ApplicationMenuItems.LOGOUT) item.setColor('red')
  if (id === ApplicationMenuItems.PROFILE) {
    const { userName, userDescription = '', userPicture = '' } = context
    if (userName) item.setLabel(userName)
    item.setDescription(userDescription).setImgSrc(userPicture).setCustomClass('dummy-avatar')
  }
  return item.build()
}

/** Creates the entries of the application menu. */
export const AppMenuService = {
  /**
   * Must be called before an entry is clicked. Only the first call has an effect, because the application has one
   * store.
   */
  init({ router, store }: { router: Router; store: AppStore }): void {
    handleClick ??= createMenuClickHandler(store, router)
  },
  createMenuItem,
  /** Despite its name, returns the entries. Callers must remove the invisible ones. */
  createMenuSections: (ids: ApplicationMenuItem[], context: MenuContext): MenuItem[] =>
    ids.map((id) => createMenuItem(id, context)),
}
