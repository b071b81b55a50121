import type { IconName } from '@/controls/icons/icons'

export interface MenuItem {
  id?: string | number
  handler: () => unknown
  label: string
  description: string
  icon: IconName | ''
  /** Not used by `SectionsMenu`: callers must remove invisible items themselves. */
  isVisible?: boolean
  /** The CSS class of the icon. */
  customClass: string
  arrow: boolean
  color: string
  /** The URL of an image that is shown instead of the icon. */
  imgSrc: string
  disabled: boolean
  /** The value of the attribute `test-id`, with which automatic tests find the item. */
  autoTestId: string | false
}

const emptyItem: MenuItem = {
  handler: () => {},
  label: '',
  description: '',
  icon: '',
  customClass: '',
  arrow: false,
  color: '',
  imgSrc: '',
  disabled: false,
  autoTestId: false,
}

class MenuItemBuilder {
  private readonly item: MenuItem = { ...emptyItem }

  private set(fields: Partial<MenuItem>): this {
    Object.assign(this.item, fields)
    return this
  }

  setId = (id: string | number) => this.set({ id })
  setHandler = (handler: () => unknown) => this.set({ handler })
  setLabel = (label: string) => this.set({ label })
  setDescription = (description: string) => this.set({ description })
  setIcon = (icon: IconName | '') => this.set({ icon })
  setArrow = (arrow: boolean) => this.set({ arrow })
  setIsVisible = (isVisible: boolean) => this.set({ isVisible })
  setColor = (color: string) => this.set({ color })
  setCustomClass = (customClass: string) => this.set({ customClass })
  setImgSrc = (imgSrc: string) => this.set({ imgSrc })
  setDisabled = (disabled: boolean) => this.set({ disabled })
  setAutoTestId = (autoTestId: string) => this.set({ autoTestId })

  build = (): MenuItem => ({ ...this.item })
}

export const getMenuItemBuilder = (): MenuItemBuilder => new MenuItemBuilder()
