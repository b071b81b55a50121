import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { UserRecord } from '../sessions/createSession'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'

interface Answer {
  status?: string
  text?: string
  message?: string
  sessionId?: string
  runId?: string
  isNewUser?: boolean
  valid?: boolean
  user?: UserRecord
  data?: { taskType: string; status: string }
  userProfileInfo?: UserRecord
}

const email = 'mole@garden.example'
let server: StartedBackEnd
let printed: string

beforeAll(async () => {
  server = await startBackEndForTest()
}, 60_000)
afterAll(() => server.close())
beforeEach(() => {
  printed = ''
  vi.spyOn(console, 'log').mockImplementation((text: string) => void (printed = text))
})

async function call(method: string, path: string, data: object = {}, runId = ''): Promise<Answer> {
  const inBody = method === 'POST'
  const query = new URLSearchParams({ ...(runId && { RunId: runId }), ...(!inBody && data) })
  const body = inBody ? JSON.stringify(data) : undefined
  const answer = await fetch(`${server.origin}/server/rest/${path}?${query}`, { method, body })
  expect(answer.status).toBe(200)
  return (await answer.json()) as Answer
}

const mailedCode = (): string => /taskConfirmationHashCode=(\w+)/.exec(printed)?.[1] ?? ''

test('a guest registers, keeps id and documents, and signs in from then on', async () => {
  const guest = await call('POST', 'session/skiplogin', { userId: 'guest-1' })
  expect(guest.user).toMatchObject({ id: 'guest-1', userId: 'guest-1', active: 'Unknown' })

  const registration = { email, name: 'Mole', password: 'Beans4soup', userId: 'guest-1' }
  expect(await call('POST', 'user/userregistration', registration, guest.runId)).toEqual({ status: 'OK' })
  expect(await call('POST', 'session/email', { userName: email, password: 'Beans4soup' })).not.toHaveProperty(
    'sessionId',
  )

  const request = { userEmail: email, taskType: 'RegisterUserProfile' }
  await call('POST', 'user/registeremail', request, guest.runId)
  const link = { taskConfirmationHashCode: mailedCode() }
  expect(await call('POST', 'session/hashcode', link)).not.toHaveProperty('sessionId')
  expect((await call('POST', 'user/confirm', link)).data?.status).toBe('Confirm')
  expect((await call('POST', 'user/confirm', link)).data?.status).toBe('Processed')
  expect((await call('POST', 'session/hashcode', link)).user).toMatchObject({
    id: 'guest-1',
    active: 'Approved',
  })
  expect(await call('POST', 'session/hashcode', link)).not.toHaveProperty('sessionId')

  expect(await call('POST', 'user/userregistration', registration)).toEqual({ status: 'ERROR' })
  expect(await call('POST', 'session/email', { userName: email, password: 'Peas4soup' })).not.toHaveProperty(
    'sessionId',
  )
  const signedIn = await call('POST', 'session/email', { userName: email, password: 'Beans4soup' })
  expect(signedIn.user?.sync.user).toBe(guest.user?.sync.user)
  expect(signedIn.user?.sync.pass).not.toBe(guest.user?.sync.pass)
  expect((await call('POST', 'session/skiplogin', { userId: 'guest-1' })).user?.id).not.toBe('guest-1')
})

test('a profile takes what its owner may change, and nothing else', async () => {
  const signIn = () => call('POST', 'session/email', { userName: email, password: 'Beans4soup' })
  const { runId, user } = await signIn()
  const elsewhere = await signIn()
  const profile = { ...user, name: 'Mole Senior', adminRole: true, active: 'Declined' }
  const save = (info: object) =>
    call('POST', 'user/persistuserprofile', { profile, profilePersistingInfo: info }, runId)

  expect(await save({})).toEqual({ status: 'OK' })
  const change = { passwordPersistingModeEnum: 'SetNew', newPassword: 'Peas4soup' }
  expect((await save({ ...change, passwordConfirmation: 'x' })).text).toBe('Password confirmation failed.')
  const confirmed = { ...change, passwordConfirmation: 'Beans4soup' }
  expect((await save({ ...confirmed, newPassword: 'peas' })).status).toBe('ERROR')
  expect(await save(confirmed)).toEqual({ status: 'OK' })
  expect((await call('GET', 'session/checkSession', {}, runId)).valid).toBe(true)
  expect((await call('GET', 'session/checkSession', {}, elsewhere.runId)).valid).toBe(false)
  const other = {
    profile: { ...profile, email: 'x@y.example' },
    profilePersistingInfo: { changeEmail: true },
  }
  expect((await call('POST', 'user/persistuserprofile', other, runId)).status).toBe('ERROR')

  const { userProfileInfo } = await call('GET', 'user/profile', { id: user?.id ?? '' }, runId)
  expect(userProfileInfo).toMatchObject({
    id: 'guest-1',
    name: 'Mole Senior',
    adminRole: false,
    active: 'Approved',
  })
  expect(userProfileInfo).not.toHaveProperty('password')
  const stranger = await call('POST', 'session/skiplogin', { userId: 'guest-2' })
  expect(await call('GET', 'user/profile', { id: 'guest-1' }, stranger.runId)).toHaveProperty('message')
  expect(await call('GET', 'user/profile', { id: 'guest-1' })).toHaveProperty('message')
})

test('a link confirms the address to which it was mailed, and no other', async () => {
  const [ann, ben] = await Promise.all([1, 2].map(() => call('POST', 'session/skiplogin')))
  const register = async (guest: Answer | undefined, userEmail: string): Promise<object> => {
    const registration = { email: userEmail, name: 'Ann', password: 'Beans4soup' }
    expect(await call('POST', 'user/userregistration', registration, guest?.runId)).toEqual({ status: 'OK' })
    const request = {
      userEmail,
      taskType: 'RegisterUserProfile',
      applicationUrl: 'https://elsewhere.example/',
    }
    await call('POST', 'user/registeremail', request, guest?.runId)
    expect(printed).toContain(`http://localhost:${new URL(server.origin).port}/#/?`)
    return { taskConfirmationHashCode: mailedCode() }
  }
  const confirm = async (link: object) => {
    const { data, message } = await call('POST', 'user/confirm', link)
    return data?.status ?? (message && 'refused')
  }
  const first = await register(ann, 'ann@garden.example')
  const again = await register(ann, 'ann@garden.example')
  const strangers = await register(ann, 'cat@garden.example')
  const late = await register(ben, 'ann@garden.example')
  const outcomes: unknown[] = []
  for (const link of [first, again, strangers, late]) outcomes.push(await confirm(link))
  expect(outcomes).toEqual(['Confirm', 'Processed', 'refused', 'refused'])
  const signIn = (userName: string) => call('POST', 'session/email', { userName, password: 'Beans4soup' })
  expect((await signIn('ann@garden.example')).user?.id).toBe(ann?.user?.id)
  expect(await signIn('cat@garden.example')).toHaveProperty('message')
  // Whoever knew the guest's id is out.
  expect((await call('GET', 'session/checkSession', {}, ann?.runId)).valid).toBe(false)
})

test('a forgotten password is replaced once, and the open sessions end', async () => {
  const { runId } = await call('POST', 'session/email', { userName: email, password: 'Peas4soup' })
  const mail = async () => {
    const userEmail = email.toUpperCase()
    await call('POST', 'user/registeremail', { userEmail, taskType: 'ResetPassword' })
    expect(printed).toContain(`Mail to ${email},`)
    return { password: 'Carrots4soup', taskConfirmationHashCode: mailedCode() }
  }
  const look = async (link: object) => (await call('POST', 'user/confirm', link)).data?.status
  const older = await mail()
  const reset = await mail()
  expect(await call('POST', 'user/resetpassword', reset)).toEqual({ status: 'ERROR' })
  expect([await look(older), await look(reset), await look(reset)]).toEqual(['Confirm', 'Confirm', 'Confirm'])
  expect(await call('POST', 'user/resetpassword', reset)).toEqual({ status: 'OK' })
  for (const link of [older, reset]) {
    expect(await look(link)).toBe('Processed')
    expect(await call('POST', 'user/resetpassword', link)).toEqual({ status: 'ERROR' })
  }
  expect((await call('GET', 'session/checkSession', {}, runId)).valid).toBe(false)
  expect(await call('POST', 'session/email', { userName: email, password: 'Carrots4soup' })).toHaveProperty(
    'sessionId',
  )
})

test('the provider sends its user back to the client only, with a token that serves once', async () => {
  const enter = (returnURI: string) =>
    fetch(`${server.origin}/server/rest/oauth?${new URLSearchParams({ provider: 'google', returnURI })}`, {
      redirect: 'manual',
    })
  expect((await enter('https://elsewhere.example/')).status).toBe(400)
  const address = (await enter(`${server.origin}/#/library/?q=fox`)).headers.get('location') ?? ''
  expect(address).toMatch(/#\/library\/\?q=fox&state=google&access_token=\w+$/)

  const guest = await call('POST', 'session/skiplogin', { userId: 'guest-3' })
  const login = { ...Object.fromEntries(new URLSearchParams(address.split('?')[1])), userId: 'guest-3' }
  expect(await call('POST', 'session/oauth', login, guest.runId)).toMatchObject({
    isNewUser: true,
    user: { id: 'guest-3' },
  })
  expect(await call('POST', 'session/oauth', login, guest.runId)).not.toHaveProperty('sessionId')
})

test('an account is deleted with its sessions and its name', async () => {
  const { runId } = await call('POST', 'session/email', { userName: email, password: 'Carrots4soup' })
  expect(await call('DELETE', 'user/deleteAccount', { delay: 'now' }, runId)).toEqual({})
  expect((await call('GET', 'session/checkSession', {}, runId)).valid).toBe(false)
  expect(
    await call('POST', 'session/email', { userName: email, password: 'Carrots4soup' }),
  ).not.toHaveProperty('sessionId')
  const { isNewUser, user } = await call('POST', 'session/skiplogin', { userId: 'guest-1' })
  expect(isNewUser).toBe(true)
  // What the account has shared names it as the author.
  expect(user?.id).not.toBe('guest-1')
})

test('a photo is a picture, and only its owner removes it', async () => {
  const owner = await call('POST', 'session/skiplogin', { userId: 'guest-4' })
  const other = await call('POST', 'session/skiplogin', { userId: 'guest-5' })
  const upload = async (body: string): Promise<{ status: string; fileHash?: string }> => {
    const bytes = Uint8Array.from(body, (letter) => letter.charCodeAt(0))
    const path = `manageTests/uploadAttachment?fileType=image/png&RunId=${owner.runId}`
    const answer = await fetch(`${server.origin}/server/rest/${path}`, { method: 'POST', body: bytes })
    return (await answer.json()) as { status: string; fileHash?: string }
  }
  expect(await upload('<script>')).toEqual({ status: 'ERROR' })
  const { fileHash = '' } = await upload('\x89PNG\r\n\x1a\n...')
  const picture = () => fetch(`${server.origin}/server/rest/user/getFile?fileId=${fileHash}`)
  expect((await picture()).headers.get('content-type')).toBe('image/png')
  expect(await call('POST', 'manageTests/deleteAttachment', { fileHash }, other.runId)).toHaveProperty(
    'message',
  )
  expect(await call('POST', 'manageTests/deleteAttachment', { fileHash }, owner.runId)).toEqual({})
  expect((await picture()).status).toBe(400)
})

test('a guest leaves no more behind than the server can carry', async () => {
  const { runId = '' } = await call('POST', 'session/skiplogin')
  const report = (length: number): Promise<Response> =>
    fetch(`${server.origin}/server/rest/publications/typoReport?RunId=${runId}`, {
      method: 'POST',
      body: JSON.stringify({ comment: 'x'.repeat(length) }),
    })
  expect((await report(2_000_000)).status).toBe(400)
  expect(await (await report(20_000)).json()).toHaveProperty('message')
  await Promise.all(Array.from({ length: 110 }, () => report(10)))
  expect(server.services.state.typoReports).toHaveLength(100)
})
