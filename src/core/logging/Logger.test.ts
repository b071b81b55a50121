import { afterAll, expect, test, vi } from 'vitest'
import { getLogger, initParams } from '@/core/logging/Logger'
import type { Message } from '@/core/logging/Message'
import { MessageBuffer } from '@/core/logging/MessageBuffer'

const sent: Message[] = []
const sender = { push: (message: Message) => void sent.push(message), flush: vi.fn(), flushSync: vi.fn() }
const address = location.href
const logger = getLogger('reader/view:Page')

afterAll(() => history.replaceState(null, '', address))

test('messages wait for their sender; of too many the oldest go', () => {
  const log = vi.spyOn(console, 'log').mockImplementation(() => undefined)
  for (let count = 1; count <= 1001; count += 1) logger.info(count)
  expect(log.mock.calls).toEqual([['MessageBuffer: buffer overflowed, top', 200, 'messages removed']])
  log.mockRestore()
  MessageBuffer.setImpl(sender)
  expect(sent.map(({ text }) => text)).toEqual(
    Array.from({ length: 801 }, (_, index) => `[reader.view.Page] ${index + 201}`),
  )
})

test('a message says who, what and where, without secrets', () => {
  initParams({ version: '5.3.1' })
  history.replaceState(null, '', '#/library/?access_token=s3cret&q=fox')
  const cycle: Record<string, unknown> = {}
  cycle.self = cycle
  logger.warn('a', 1, true, undefined, { x: 1 }, cycle, 'https://a.example/?q=fox&RunId=s3cret#state=s3cret')
  expect(sent.at(-1)).toMatchObject({
    type: 'Log',
    text: '[reader.view.Page] a 1 true undefined {"x":1} [object Object] https://a.example/?q=fox&RunId=#state=',
    params: { version: '5.3.1', level: 'WARN', windowId: expect.stringMatching(/^[a-z]{10}$/) },
  })
  expect(sent.at(-1)?.params.url).toMatch(/#\/library\/\?access_token=&q=fox$/)
})

test('an error tells its message and where it came from', () => {
  logger.error(new Error('broken'))
  expect(sent.at(-1)?.text).toMatch(/broken[^]*Logger\.test/)
  // Those of a full device have nothing but a name.
  logger.error(Object.assign(new Error(), { name: 'QuotaExceededError', stack: undefined }))
  expect(sent.at(-1)?.text).toBe('[reader.view.Page] QuotaExceededError')
})

test('the last value can ask for sending at once and is no part of the text', () => {
  logger.fatal('a', { stubError: true })
  expect(sender.flushSync).not.toHaveBeenCalled()
  logger.fatal('a', { sendError: true })
  expect(sender.flushSync).toHaveBeenCalledOnce()
  expect(sent.at(-1)?.text).toBe('[reader.view.Page] a')
})

test('the console stays silent; warnings and worse are kept, the newest 200', () => {
  const warn = vi.spyOn(console, 'warn')
  const silent = getLogger('a')
  for (let count = 1; count <= 201; count += 1) silent.warn(count)
  silent.info('not kept')
  expect(warn).not.toHaveBeenCalled()
  const { savedLogs } = console as Console & { savedLogs?: { type: string; value: string }[] }
  expect(savedLogs).toHaveLength(200)
  expect(savedLogs?.at(0)).toMatchObject({ type: 'WARN ', value: '[a] 2' })
})

test('a level in the address opens the console from there on, in one form', async () => {
  history.replaceState(null, '', '#/library/?logLevel=warn')
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => undefined)
  const info = vi.spyOn(console, 'info')
  const reloaded = `${new URL('./Logger.ts', import.meta.url).href}?reloaded`
  const module: { getLogger: typeof getLogger } = await import(/* @vite-ignore */ reloaded)
  const opened = module.getLogger('a')
  opened.info('b')
  opened.warn('c', { x: 1 })
  expect(info).not.toHaveBeenCalled()
  expect(warn.mock.calls).toEqual([
    [expect.stringMatching(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z \[WARN \] \[a\] c \{"x":1\}$/)],
  ])
})
