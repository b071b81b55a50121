import { createHmac, timingSafeEqual } from 'node:crypto'
import type { SampleState } from '../state/SampleState'

export interface UserCredentials {
  /** Returns the user's name on the document server, which is part of the names of their databases. */
  getUserName: (userId: string) => string
  getPassword: (userName: string) => string
  isPasswordCorrect: (userName: string, password: string) => boolean
  /** Gives the user another password. */
  changePassword: (userName: string) => void
}

/** Calculates the users' names and passwords for the document server from `state.secret`, so they are not stored. */
export function createUserCredentials(
  state: Pick<SampleState, 'secret' | 'changedCredentials'>,
): UserCredentials {
  const { secret } = state
  const createHash = (text: string): string => createHmac('sha256', secret).update(text).digest('hex')
  const getPassword = (userName: string): string =>
    createHash(`${userName} ${state.changedCredentials[userName] ?? 0}`)
  return {
    getUserName: (userId) => createHash(`id ${userId}`).slice(0, 24),
    getPassword,
    isPasswordCorrect(userName, password) {
      const expected = Buffer.from(getPassword(userName))
      const actual = Buffer.from(password)
      return actual.length === expected.length && timingSafeEqual(actual, expected)
    },
    changePassword(userName) {
      state.changedCredentials[userName] = (state.changedCredentials[userName] ?? 0) + 1
    },
  }
}
