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

export const emptyMenuItem: MenuItem = {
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
  private readonly item: MenuItem = { ...emptyMenuItem }

  private setFields(fields: Partial<MenuItem>): this {
    Object.assign(this.item, fields)
    return this
  }

  setId = (id: string | number) => this.setFields({ id })
  setHandler = (handler: () => unknown) => this.setFields({ handler })
  setLabel = (label: string) => this.setFields({ label })
  setDescription = (description: string) => this.setFields({ description })
  setIcon = (icon: IconName | '') => this.setFields({ icon })
  setArrow = (arrow: boolean) => this.setFields({ arrow })
  setIsVisible = (isVisible: boolean) => this.setFields({ isVisible })
  setColor = (color: string) => this.setFields({ color })
  setCustomClass = (customClass: string) => this.setFields({ customClass })
  setImgSrc = (imgSrc: string) => this.setFields({ imgSrc })
  setDisabled = (disabled: boolean) => this.setFields({ disabled })
  setAutoTestId = (autoTestId: string) => this.setFields({ autoTestId })

  build = (): MenuItem => ({ ...this.item })
}

export const getMenuItemBuilder = (): MenuItemBuilder => new MenuItemBuilder()
