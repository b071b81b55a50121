/*
 * Starts the back end on a state folder, makes sure that it has an approved reader, and returns
 * its origin with a new session for that reader.
 */
import { findAccount } from '../../sample/server/sessions/findAccount'
import { createSession, createGuest, type CreatedSession } from '../../sample/server/sessions/createSession'
import { startBackEndForTest } from '../../sample/server/testing/startBackEndForTest'

export interface SoakServer {
  origin: string
  session: CreatedSession
}

const reader = { ...createGuest('ann'), active: 'Approved' as const }

export async function serve(stateFolder: string): Promise<SoakServer> {
  const { origin, services } = await startBackEndForTest(stateFolder)
  // Without this check, a state that already contains the reader would get a second account with
  // the same id.
  if (!findAccount(services.state, reader.id)) services.state.accounts.push(reader)
  return { origin, session: await createSession(services, reader.id) }
}
