import type { IconName } from '@/controls/icons/icons'

/** What a toaster is asked to show; its texts may hold markup. */
export interface ToasterContext {
  shouldPresent?: boolean
  text?: string
  customClass?: string
  /** In ms, at least 3000. */
  duration?: number
  persistent?: boolean
  /** Does not wait until one that is persistent has been closed. */
  isError?: boolean
  toasterIcon?: IconName | ''
  toasterClose?: boolean
  clickHandler?: (() => unknown) | null
  clickLabel?: string | null
  /** Names the compilation that something was added to, in place of the text. */
  compilationId?: string
  /** Offers the way back to the publication that was read before a search. */
  returnToReadingPosition?: boolean
  publicationId?: string
  onCloseHandler?: () => unknown
}
