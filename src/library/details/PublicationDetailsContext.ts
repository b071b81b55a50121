import type { AppMode } from '@/core/constants/application/AppModes'

type ContextValues = Pick<PublicationDetailsContext, 'bookId' | 'mode' | 'isShown'>

/** The state of a panel with the details of a publication. Not used at present. */
export class PublicationDetailsContext {
  bookId = ''
  mode?: AppMode
  isShown = false

  changeBookId(bookId: string): void {
    this.bookId = bookId
  }

  changeIsShown(isShown: boolean): void {
    this.isShown = isShown
  }

  /** Sets all values at once. */
  deserialize({ bookId, mode, isShown }: ContextValues): void {
    Object.assign(this, { bookId, mode, isShown })
  }

  /** Returns text, not an object. `JSON.stringify` therefore encodes the context twice. */
  toJSON(): string {
    const { bookId, mode, isShown } = this
    return JSON.stringify({ bookId, mode, isShown })
  }
}
