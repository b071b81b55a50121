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
  secondaryFooterHandlerTypeText?: boolean
  secondaryFooterHandlerTypeOutlined?: boolean
}

/** How the dialog around a popup stands on the screen. */
export interface PopupDialogSettings {
  width?: string | number
  height?: string
  popupStyles?: Record<string, string>
  contentClass?: string
  fullscreen?: boolean
  scrollable?: boolean
  hideOverlay?: boolean
  /** What stands beside it stays in use: the page scrolls and takes the keys, unless the popup fills the screen. */
  nonModal?: boolean
  /** Nobody has asked for it: it leaves the keys to the page beside it. */
  opensAutomatically?: boolean
  transition?: string
}
