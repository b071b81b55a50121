import { findAccount } from '../../sample/server/sessions/findAccount'
import { createSession, createGuest, type CreatedSession } from '../../sample/server/sessions/createSession'
import { startBackEndForTest } from '../../sample/server/testing/startBackEndForTest'

export interface SoakServer {
  origin: string
  session: CreatedSession
}

const user = { ...createGuest('ann'), active: 'Approved' as const }

export async function startSoakServer(stateFolder: string): Promise<SoakServer> {
  const { origin, services } = await startBackEndForTest(stateFolder)
  if (!findAccount(services.state, user.id)) services.state.accounts.push(user)
  return { origin, session: await createSession(services, user.id) }
}
