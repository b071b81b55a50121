import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { UserRecord } from '../sessions/createSession'
import { deleteExpiredAccounts } from '../sessions/deleteAccount'
import { findAccount } from '../sessions/findAccount'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'

interface ResponseData {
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

/**
 * The address of the account that the first test registers. Some later tests sign in with it and change its password,
 * so the tests only pass in this order.
 */
const email = 'mole@garden.example'
let server: StartedBackEnd
/** The text that the server has printed last, such as an email. */
let printed: string

beforeAll(async () => {
  server = await startBackEndForTest()
}, 60_000)
afterAll(() => server.close())
beforeEach(() => {
  printed = ''
  vi.spyOn(console, 'log').mockImplementation((text: string) => void (printed = text))
})

async function call(method: string, path: string, data: object = {}, runId = ''): Promise<ResponseData> {
  const hasBody = method === 'POST'
  const query = new URLSearchParams({ ...(runId && { RunId: runId }), ...(!hasBody && data) })
  const body = hasBody ? JSON.stringify(data) : undefined
  const response = await fetch(`${server.origin}/server/rest/${path}?${query}`, { method, body })
  expect(response.status).toBe(200)
  return (await response.json()) as ResponseData
}

/** Returns the code in the link of the last email. */
const getEmailedCode = (): string => /taskConfirmationHashCode=(\w+)/.exec(printed)?.[1] ?? ''

test('a guest who registers keeps their id and documents, and can sign in after confirming the email address', async () => {
  const guest = await call('POST', 'session/skiplogin', { userId: 'guest-1' })
  expect(guest.user).toMatchObject({ id: 'guest-1', userId: 'guest-1', active: 'Unknown' })

  const registration = { email, name: 'Mole', password: 'Beans4soup', userId: 'guest-1' }
  expect(await call('POST', 'user/userregistration', registration, guest.runId)).toEqual({ status: 'OK' })
  expect(await call('POST', 'session/email', { userName: email, password: 'Beans4soup' })).not.toHaveProperty(
    'sessionId',
  )

  const request = { userEmail: email, taskType: 'RegisterUserProfile' }
  await call('POST', 'user/registeremail', request, guest.runId)
  const link = { taskConfirmationHashCode: getEmailedCode() }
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
  const newGuest = await call('POST', 'session/skiplogin', { userId: 'guest-1' })
  expect(newGuest.user?.id).not.toBe('guest-1')
  expect(newGuest.isNewUser).toBe(true)
})

test('users can change their name and password, but not their email address or roles', async () => {
  const signIn = () => call('POST', 'session/email', { userName: email, password: 'Beans4soup' })
  const { runId, user } = await signIn()
  const otherDevice = await signIn()
  const profile = { ...user, name: 'Mole Senior', adminRole: true, active: 'Declined' }
  const saveProfile = (info: object) =>
    call('POST', 'user/persistuserprofile', { profile, profilePersistingInfo: info }, runId)

  expect(await saveProfile({})).toEqual({ status: 'OK' })
  const passwordChange = { passwordPersistingModeEnum: 'SetNew', newPassword: 'Peas4soup' }
  expect((await saveProfile({ ...passwordChange, passwordConfirmation: 'x' })).text).toBe(
    'Password confirmation failed.',
  )
  const confirmedChange = { ...passwordChange, passwordConfirmation: 'Beans4soup' }
  expect((await saveProfile({ ...confirmedChange, newPassword: 'peas' })).status).toBe('ERROR')
  expect(await saveProfile(confirmedChange)).toEqual({ status: 'OK' })
  expect((await call('GET', 'session/checkSession', {}, runId)).valid).toBe(true)
  expect((await call('GET', 'session/checkSession', {}, otherDevice.runId)).valid).toBe(false)
  const emailChange = {
    profile: { ...profile, email: 'x@y.example' },
    profilePersistingInfo: { changeEmail: true },
  }
  expect((await call('POST', 'user/persistuserprofile', emailChange, runId)).status).toBe('ERROR')

  const { userProfileInfo } = await call('GET', 'user/profile', { id: user?.id ?? '' }, runId)
  expect(userProfileInfo).toMatchObject({
    id: 'guest-1',
    name: 'Mole Senior',
    adminRole: false,
    active: 'Approved',
  })
  expect(userProfileInfo).not.toHaveProperty('password')
  const otherGuest = await call('POST', 'session/skiplogin', { userId: 'guest-2' })
  expect(await call('GET', 'user/profile', { id: 'guest-1' }, otherGuest.runId)).toHaveProperty('message')
  expect(await call('GET', 'user/profile', { id: 'guest-1' })).toHaveProperty('message')
})

test('a link confirms only the address to which it was emailed', async () => {
  const [ann, ben] = await Promise.all([1, 2].map(() => call('POST', 'session/skiplogin')))
  const register = async (guest: ResponseData | undefined, userEmail: string): Promise<object> => {
    const registration = { email: userEmail, name: 'Ann', password: 'Beans4soup' }
    expect(await call('POST', 'user/userregistration', registration, guest?.runId)).toEqual({ status: 'OK' })
    const request = {
      userEmail,
      taskType: 'RegisterUserProfile',
      applicationUrl: 'https://elsewhere.example/',
    }
    await call('POST', 'user/registeremail', request, guest?.runId)
    expect(printed).toContain(`http://localhost:${new URL(server.origin).port}/#/?`)
    return { taskConfirmationHashCode: getEmailedCode() }
  }
  const confirm = async (link: object) => {
    const { data, message } = await call('POST', 'user/confirm', link)
    return data?.status ?? (message && 'refused')
  }
  const first = await register(ann, 'ann@garden.example')
  const repeated = await register(ann, 'ann@garden.example')
  const otherAddress = await register(ann, 'cat@garden.example')
  const fromOtherGuest = await register(ben, 'ann@garden.example')
  const outcomes: unknown[] = []
  for (const link of [first, repeated, otherAddress, fromOtherGuest]) outcomes.push(await confirm(link))
  expect(outcomes).toEqual(['Confirm', 'Processed', 'refused', 'refused'])
  const signIn = (userName: string) => call('POST', 'session/email', { userName, password: 'Beans4soup' })
  const signedInAnn = await signIn('ann@garden.example')
  expect(signedInAnn.user?.id).toBe(ann?.user?.id)
  // An invitation can lead a signed-in user to the sign-up form. This creates a second account.
  expect(await confirm(await register(signedInAnn, 'dog@garden.example'))).toBe('Confirm')
  expect(await signIn('cat@garden.example')).toHaveProperty('message')
  // Sessions from before the registration have ended, because the id of a guest is enough to open one.
  expect((await call('GET', 'session/checkSession', {}, ann?.runId)).valid).toBe(false)
})

test('a user can set one new password with an emailed link, which ends all sessions of the user', async () => {
  const { runId } = await call('POST', 'session/email', { userName: email, password: 'Peas4soup' })
  const requestEmail = async () => {
    const userEmail = email.toUpperCase()
    await call('POST', 'user/registeremail', { userEmail, taskType: 'ResetPassword' })
    expect(printed).toContain(`email to ${email} `)
    return { password: 'Carrots4soup', taskConfirmationHashCode: getEmailedCode() }
  }
  const openLink = async (link: object) => (await call('POST', 'user/confirm', link)).data?.status
  const olderLink = await requestEmail()
  const link = await requestEmail()
  expect(await call('POST', 'user/resetpassword', link)).toEqual({ status: 'ERROR' })
  expect([await openLink(olderLink), await openLink(link), await openLink(link)]).toEqual([
    'Confirm',
    'Confirm',
    'Confirm',
  ])
  expect(await call('POST', 'user/resetpassword', link)).toEqual({ status: 'OK' })
  for (const usedLink of [olderLink, link]) {
    expect(await openLink(usedLink)).toBe('Processed')
    expect(await call('POST', 'user/resetpassword', usedLink)).toEqual({ status: 'ERROR' })
  }
  expect((await call('GET', 'session/checkSession', {}, runId)).valid).toBe(false)
  expect(await call('POST', 'session/email', { userName: email, password: 'Carrots4soup' })).toHaveProperty(
    'sessionId',
  )
})

test('a sign-in provider redirects only to the application, with a token that works once', async () => {
  const openProvider = (returnURI: string, provider = 'google') =>
    fetch(`${server.origin}/server/rest/oauth?${new URLSearchParams({ provider, returnURI })}`, {
      redirect: 'manual',
    })
  const parseLogin = (url: string) => Object.fromEntries(new URLSearchParams(url.split('?')[1]))
  expect((await openProvider('https://elsewhere.example/')).status).toBe(400)
  const url = (await openProvider(`${server.origin}/#/library/?q=fox`)).headers.get('location') ?? ''
  expect(url).toMatch(/#\/library\/\?q=fox&state=google&access_token=\w+$/)

  const guest = await call('POST', 'session/skiplogin', { userId: 'guest-3' })
  const login = { ...parseLogin(url), userId: 'guest-3' }
  expect(await call('POST', 'session/oauth', login, guest.runId)).toMatchObject({
    isNewUser: true,
    user: { id: 'guest-3' },
  })
  expect(await call('POST', 'session/oauth', login, guest.runId)).not.toHaveProperty('sessionId')

  // The new account gets the guest's work only if the client sends the guest's id.
  const otherGuest = await call('POST', 'session/skiplogin', { userId: 'guest-4' })
  const { headers } = await openProvider(`${server.origin}/#/?`, 'facebook')
  const otherLogin = parseLogin(headers.get('location') ?? '')
  const { user } = await call('POST', 'session/oauth', otherLogin, otherGuest.runId)
  expect(user).toMatchObject({ active: 'Approved', id: expect.not.stringMatching('guest-4') })
})

test('deleting an account ends its sessions, and no guest can get its id afterwards', async () => {
  const { runId } = await call('POST', 'session/email', { userName: email, password: 'Carrots4soup' })
  expect(await call('DELETE', 'user/deleteAccount', { delay: 'now' }, runId)).toEqual({})
  expect((await call('GET', 'session/checkSession', {}, runId)).valid).toBe(false)
  expect(
    await call('POST', 'session/email', { userName: email, password: 'Carrots4soup' }),
  ).not.toHaveProperty('sessionId')
  const { isNewUser, user } = await call('POST', 'session/skiplogin', { userId: 'guest-1' })
  expect(isNewUser).toBe(true)
  // Otherwise, the new guest would count as the author of what the account has shared.
  expect(user?.id).not.toBe('guest-1')
})

test('an account whose deletion was delayed is deleted after the delay', async () => {
  const { services } = server
  const { runId } = await call('POST', 'session/skiplogin', { userId: 'guest-9' })
  const account = findAccount(services.state, 'guest-9')!
  account.active = 'Approved'
  await call('DELETE', 'user/deleteAccount', { delay: '30days' }, runId)
  await deleteExpiredAccounts(services)
  expect(services.state.accounts).toContain(account)
  account.deleteAfter = Date.now() - 1
  await deleteExpiredAccounts(services)
  expect(services.state.accounts).not.toContain(account)
})

test('deleting an account deletes all records of the user', async () => {
  const userId = 'guest-6'
  const { state } = server.services
  const { runId } = await call('POST', 'session/skiplogin', { userId })
  await call(
    'POST',
    'guestReading/saveGuestReadingData',
    { userId, booksCompleted: 1, readWords: 900 },
    runId,
  )
  await call('POST', 'publications/typoReport', { description: 'A letter is missing.' }, runId)
  Object.assign(state.accounts.find(({ id }) => id === userId) ?? {}, { active: 'Approved' })
  await call('DELETE', 'user/deleteAccount', { delay: 'now' }, runId)
  expect(JSON.stringify({ ...state, removedIds: [] })).not.toContain(userId)
})

test('a script cannot be uploaded as a photo, and only the owner of a photo can delete it', async () => {
  const owner = await call('POST', 'session/skiplogin', { userId: 'guest-4' })
  const otherGuest = await call('POST', 'session/skiplogin', { userId: 'guest-5' })
  const upload = async (body: string): Promise<{ status: string; fileHash?: string }> => {
    const bytes = Uint8Array.from(body, (character) => character.charCodeAt(0))
    const path = `manageTests/uploadAttachment?fileType=image/png&RunId=${owner.runId}`
    const response = await fetch(`${server.origin}/server/rest/${path}`, { method: 'POST', body: bytes })
    return (await response.json()) as { status: string; fileHash?: string }
  }
  expect(await upload('<script>')).toEqual({ status: 'ERROR' })
  const { fileHash = '' } = await upload('\x89PNG\r\n\x1a\n...')
  const fetchPhoto = () => fetch(`${server.origin}/server/rest/user/getFile?fileId=${fileHash}`)
  expect((await fetchPhoto()).headers.get('content-type')).toBe('image/png')
  expect(await call('POST', 'manageTests/deleteAttachment', { fileHash }, otherGuest.runId)).toHaveProperty(
    'message',
  )
  expect(await call('POST', 'manageTests/deleteAttachment', { fileHash }, owner.runId)).toEqual({})
  expect((await fetchPhoto()).status).toBe(400)
})

test('the length and the number of typo reports from a user are limited', async () => {
  const { runId = '' } = await call('POST', 'session/skiplogin')
  const sendReport = (length: number): Promise<Response> =>
    fetch(`${server.origin}/server/rest/publications/typoReport?RunId=${runId}`, {
      method: 'POST',
      body: JSON.stringify({ comment: 'x'.repeat(length) }),
    })
  expect((await sendReport(2_000_000)).status).toBe(400)
  expect(await (await sendReport(20_000)).json()).toHaveProperty('message')
  await Promise.all(Array.from({ length: 110 }, () => sendReport(10)))
  expect(server.services.state.typoReports).toHaveLength(100)
})
