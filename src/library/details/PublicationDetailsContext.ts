import type { AppMode } from '@/core/constants/application/AppModes'

type Values = Pick<PublicationDetailsContext, 'bookId' | 'mode' | 'isShown'>

/** What a details panel shows, and whether it does. */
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

  deserialize({ bookId, mode, isShown }: Values): void {
    Object.assign(this, { bookId, mode, isShown })
  }

  toJSON(): string {
    const { bookId, mode, isShown } = this
    return JSON.stringify({ bookId, mode, isShown })
  }
}
