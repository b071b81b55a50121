import { afterAll, expect, test, vi } from 'vitest'
import { getLogger, initParams } from '@/core/logging/Logger'
import type { Message } from '@/core/logging/Message'
import { MessageBuffer } from '@/core/logging/MessageBuffer'

const sent: Message[] = []
const sender = { push: (message: Message) => void sent.push(message), flush: vi.fn(), flushSync: vi.fn() }
const originalUrl = location.href
const logger = getLogger('reader/view:Page')

afterAll(() => history.replaceState(null, '', originalUrl))

test('messages wait until there is a sender, and the oldest are dropped if there are more than 1000', () => {
  const log = vi.spyOn(console, 'log').mockImplementation(() => undefined)
  for (let count = 1; count <= 1001; count += 1) logger.info(count)
  expect(log.mock.calls).toEqual([['MessageBuffer: buffer overflowed, top', 200, 'messages removed']])
  log.mockRestore()
  MessageBuffer.setImpl(sender)
  expect(sent.map(({ text }) => text)).toEqual(
    Array.from({ length: 801 }, (_, index) => `[reader.view.Page] ${index + 201}`),
  )
})

test('a message contains its source, text and page URL, but no secrets', () => {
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

test('an error is logged with its message and stack, or at least its name', () => {
  logger.error(new Error('broken'))
  expect(sent.at(-1)?.text).toMatch(/broken[^]*Logger\.test/)
  // The error of a full device has only a name.
  logger.error(Object.assign(new Error(), { name: 'QuotaExceededError', stack: undefined }))
  expect(sent.at(-1)?.text).toBe('[reader.view.Page] QuotaExceededError')
})

test('with the option sendError, all messages are sent immediately, and the option is not part of the text', () => {
  logger.fatal('a', { stubError: true })
  expect(sender.flushSync).not.toHaveBeenCalled()
  logger.fatal('a', { sendError: true })
  expect(sender.flushSync).toHaveBeenCalledOnce()
  expect(sent.at(-1)?.text).toBe('[reader.view.Page] a')
})

test('nothing is written to the console, but the newest 200 warnings and errors are saved', () => {
  const warn = vi.spyOn(console, 'warn')
  const silentLogger = getLogger('a')
  for (let count = 1; count <= 201; count += 1) silentLogger.warn(count)
  silentLogger.info('not saved')
  expect(warn).not.toHaveBeenCalled()
  const { savedLogs } = console as Console & { savedLogs?: { type: string; value: string }[] }
  expect(savedLogs).toHaveLength(200)
  expect(savedLogs?.at(0)).toMatchObject({ type: 'WARN ', value: '[a] 2' })
})

test('with "logLevel=warn" in the URL, warnings are written to the console, but not messages of the level "info"', async () => {
  history.replaceState(null, '', '#/library/?logLevel=warn')
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => undefined)
  const info = vi.spyOn(console, 'info')
  // The module reads the URL only when it creates its first logger.
  const freshModuleUrl = `${new URL('./Logger.ts', import.meta.url).href}?reloaded`
  const module: { getLogger: typeof getLogger } = await import(/* @vite-ignore */ freshModuleUrl)
  const writingLogger = module.getLogger('a')
  writingLogger.info('b')
  writingLogger.warn('c', { x: 1 })
  expect(info).not.toHaveBeenCalled()
  expect(warn.mock.calls).toEqual([
    [expect.stringMatching(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z \[WARN \] \[a\] c \{"x":1\}$/)],
  ])
})
