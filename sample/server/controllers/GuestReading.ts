import { type Controller, refusal, session } from '../rest/Controller'

/** How much guests read: they have no documents here. */
export const GuestReading: Controller = {
  path: 'rest/guestReading',
  actions: {
    'POST saveGuestReadingData': session(({ user, data }, { state }) => {
      if (data.userId !== user.id) return refusal('These are the totals of somebody else.')
      const [booksCompleted, readWords] = [Number(data.booksCompleted) || 0, Number(data.readWords) || 0]
      state.guestReadings = state.guestReadings.filter(({ userId }) => userId !== user.id)
      state.guestReadings.push({ userId: user.id, booksCompleted, readWords })
      return {}
    }),
  },
}
