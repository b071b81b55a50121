import { TooltipAlign, type TooltipAlignment } from '@/controls/menus/TooltipAlign'

type TooltipSettings = Pick<TooltipModel, 'customClass' | 'text' | 'align' | 'targetElement' | 'xOffset'>

/** The settings of a tooltip. It is visible while it has a target element. */
export class TooltipModel {
  customClass = ''
  /** Markup. */
  text = ''
  align?: TooltipAlignment
  targetElement: Element | null = null
  /** In px from the left edge of the window: the centre of the tooltip. 0 means the centre of the target. */
  xOffset = 0

  static create(settings: Partial<TooltipSettings> = {}): TooltipModel {
    return Object.assign(new TooltipModel(), settings)
  }
  // These tooltips have no text and no target element yet. `Tooltip` gives those with the class "info-tooltip" a
  // background and a text colour. For "context-menu", the caller must do this.
  static createEmptyBottomInfoTooltip(): TooltipModel {
    return TooltipModel.create({ customClass: 'info-tooltip', align: TooltipAlign.BOTTOM })
  }
  static createEmptyTopInfoTooltip(): TooltipModel {
    return TooltipModel.create({ customClass: 'info-tooltip', align: TooltipAlign.TOP })
  }
  static createEmptyBottomControllTooltip(): TooltipModel {
    return TooltipModel.create({ customClass: 'context-menu', align: TooltipAlign.BOTTOM })
  }
  static createEmptyTopControllTooltip(): TooltipModel {
    return TooltipModel.create({ customClass: 'context-menu', align: TooltipAlign.TOP })
  }

  getAlign(): TooltipAlignment | undefined {
    return this.align
  }
  setAlign(align: TooltipAlignment): void {
    this.align = align
  }
  setElement(targetElement: Element | null): void {
    this.targetElement = targetElement
  }
  setTooltipText(text: string): void {
    this.text = text
  }
  setXOffset(xOffset: number): void {
    this.xOffset = xOffset
  }
  setCustomClass(customClass: string): void {
    this.customClass = customClass
  }
}
