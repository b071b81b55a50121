import { type Controller, refusal, session } from '../rest/Controller'
import { form } from '../rest/form'

/** How much guests read: they have no documents here. */
export const GuestReading: Controller = {
  path: 'rest/guestReading',
  actions: {
    'POST saveGuestReadingData': session(({ user, data }, { state }) => {
      if (data.userId !== user.id) return refusal('These totals belong to somebody else.')
      const [booksCompleted = 0, readWords = 0] = [data.booksCompleted, data.readWords].map(form.number)
      state.guestReadings = state.guestReadings.filter(({ userId }) => userId !== user.id)
      state.guestReadings.push({ userId: user.id, booksCompleted, readWords })
      return {}
    }),
  },
}
