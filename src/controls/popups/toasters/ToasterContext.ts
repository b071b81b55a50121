import type { IconName } from '@/controls/icons/icons'

/** The content of a toaster. `text` and `clickLabel` can contain markup. */
export interface ToasterContext {
  /** Without it, the toaster stays hidden. `usePopupHost` sets it. */
  shouldPresent?: boolean
  text?: string
  customClass?: string
  /** In ms, at least 3000. */
  duration?: number
  /** The toaster stays until the user closes it. */
  persistent?: boolean
  toasterIcon?: IconName | ''
  /** Whether the toaster has a close button. By default, it has one. */
  toasterClose?: boolean
  clickHandler?: (() => unknown) | null
  clickLabel?: string | null
  /** The compilation to which something was added. Its name is shown instead of `text`. */
  compilationId?: string
  /** After a search: shows a button that returns to the publication in `publicationId`, instead of `text`. */
  returnToReadingPosition?: boolean
  publicationId?: string
  /** Called when the user clicks the close button, but not when the toaster disappears by itself. */
  onCloseHandler?: () => unknown
}
