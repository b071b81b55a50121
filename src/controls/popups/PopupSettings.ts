/** The buttons below a popup. A button without a handler is not shown. */
export interface PopupFooterSettings {
  footerDivider?: boolean
  primaryLabel?: string
  primaryColor?: string
  primaryFooterHandler?: (() => unknown) | null
  primaryFooterHandlerDisabled?: boolean
  primaryFooterHandlerLoading?: boolean
  secondaryLabel?: string
  secondaryActionClass?: string
  secondaryFooterHandler?: (() => unknown) | null
  secondaryFooterHandlerDisabled?: boolean
  secondaryFooterHandlerColor?: string
  /** Shows the secondary button as text only. The next setting then has no effect. */
  secondaryFooterHandlerTypeText?: boolean
  /** By default, the secondary button has an outline. If this is false, it has a background instead. */
  secondaryFooterHandlerTypeOutlined?: boolean
}

/** The size, look and behaviour of the dialog around a popup. */
export interface PopupDialogSettings {
  width?: string | number
  height?: string
  popupStyles?: Record<string, string>
  contentClass?: string
  /** By default, a popup fills narrow screens only. */
  fullscreen?: boolean
  /** Only the content scrolls, not the header and the footer. */
  scrollable?: boolean
  /** Does not darken the page behind the popup. */
  hideOverlay?: boolean
  /** The user can still scroll and use the page next to the popup, unless the popup fills the screen. */
  nonModal?: boolean
  /** The user has not opened the popup explicitly, so the focus stays on the page. */
  opensAutomatically?: boolean
  transition?: string
}
