/*
 * Keeps one record of reading totals per user in the server's state, and accepts it only from the
 * user it belongs to.
 */
import { type Controller, createRefusal, requireSession } from '../rest/Controller'
import { parsers } from '../rest/parsers'

/** The reading totals of guests. Their progress is stored only on their device. */
export const GuestReading: Controller = {
  path: 'rest/guestReading',
  actions: {
    'POST saveGuestReadingData': requireSession(({ user, data }, { state }) => {
      if (data.userId !== user.id) return createRefusal('You can only save your own reading totals.')
      const [booksCompleted = 0, readWords = 0] = [data.booksCompleted, data.readWords].map(parsers.number)
      // Removing the earlier record first makes a repeated request replace the totals, not add to
      // them.
      state.guestReadings = state.guestReadings.filter(({ userId }) => userId !== user.id)
      state.guestReadings.push({ userId: user.id, booksCompleted, readWords })
      return {}
    }),
  },
}
