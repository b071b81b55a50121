import { afterEach, beforeEach, describe, expect, type MockInstance, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { agentEvents } from '@/data/agent/agentEvents'
import { agentService } from '@/data/agent/agentService'
import { createSavedSet, flushSavedSets } from '@/data/savedSet'
import { deleteWaitingStates, listWaitingSetNames, createWaitingStates } from '@/data/waitingStates'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

const openSystemExceptionToaster = vi.fn()
const source = {
  load: vi.fn<(key: string) => Promise<string[]>>(),
  save: vi.fn<(key: string, set: string[]) => Promise<void>>(),
  merge: (stored: string[], mine: string[]) => [...new Set([...stored, ...mine])],
}
const failure = new Error('refused')

beforeEach(() => {
  vi.useFakeTimers()
  vi.resetAllMocks()
  source.load.mockResolvedValue(['stored'])
  source.save.mockResolvedValue(undefined)
  createStoreForTest({ ManagePopupStore: { actions: { openSystemExceptionToaster } } })
})

afterEach(() => vi.useRealTimers())

test('a set that was never loaded is loaded and joined before anything is sent', async () => {
  const notes = createSavedSet(source)
  source.load.mockRejectedValueOnce(failure)
  await expect(notes.save('b1', ['mine'])).rejects.toBe(failure)
  expect(source.save).not.toHaveBeenCalled()
  expect(await notes.load('b1')).toEqual(['stored', 'mine'])
  await flushSavedSets()
  expect(source.save).toHaveBeenCalledExactlyOnceWith('b1', ['stored', 'mine'])
})

test('while one request runs only the newest state waits', async () => {
  const notes = createSavedSet(source)
  await notes.load('b1')
  const running = PromiseUtils.createDeferred()
  source.save.mockReturnValueOnce(running.promise)
  const first = notes.save('b1', ['0'])
  await vi.advanceTimersByTimeAsync(0)
  const later = Array.from({ length: 99 }, (_none, index) => notes.save('b1', [`${index + 1}`]))
  running.resolve()
  await first
  await Promise.all(later)
  expect(source.save.mock.calls).toEqual([
    ['b1', ['0']],
    ['b1', ['99']],
  ])
})

test('what could not be saved goes again by itself, and one message tells of the outage', async () => {
  const notes = createSavedSet(source)
  await Promise.all([notes.load('b1'), notes.load('b2')])
  source.save.mockRejectedValue(failure)
  await expect(notes.save('b1', ['1'])).rejects.toBe(failure)
  await expect(notes.save('b2', ['2'])).rejects.toBe(failure)
  await flushSavedSets()
  expect(openSystemExceptionToaster).toHaveBeenCalledOnce()

  source.save.mockClear()
  await vi.advanceTimersByTimeAsync(60000)
  expect(source.save).toHaveBeenCalledTimes(2)
  source.save.mockReset().mockResolvedValue(undefined)
  OnlineStatusMonitor.setOnline()
  await vi.advanceTimersByTimeAsync(0)
  expect(source.save.mock.calls).toEqual([
    ['b1', ['1']],
    ['b2', ['2']],
  ])
})

test('what came before the documents were open is saved as soon as they are', async () => {
  const notes = createSavedSet(source)
  source.load.mockRejectedValueOnce(failure)
  await expect(notes.save('b1', ['mine'])).rejects.toBe(failure)
  agentEvents.trigger('init', 'ann')
  await vi.advanceTimersByTimeAsync(0)
  expect(source.save).toHaveBeenCalledExactlyOnceWith('b1', ['stored', 'mine'])
})

test('a guest who has no documents yet is told of no failure without a network, and loses nothing', async () => {
  const notes = createSavedSet(source)
  OnlineStatusMonitor.setOffline()
  source.load.mockRejectedValueOnce(failure)
  await expect(notes.save('b1', ['read'])).rejects.toBe(failure)
  expect(openSystemExceptionToaster).not.toHaveBeenCalled()
  OnlineStatusMonitor.setOnline()
  await vi.advanceTimersByTimeAsync(0)
  expect(source.save).toHaveBeenCalledExactlyOnceWith('b1', ['stored', 'read'])
})

test('a set that is read while another state is saved holds that state', async () => {
  const notes = createSavedSet(source)
  await notes.load('b1')
  const reading = PromiseUtils.createDeferred<string[]>()
  source.load.mockReturnValueOnce(reading.promise)
  const loaded = notes.load('b1')
  const saved = notes.save('b1', ['stored', 'mine'])
  await vi.advanceTimersByTimeAsync(0)
  reading.resolve(['stored'])
  expect(await loaded).toEqual(['stored', 'mine'])
  await saved
})

test('what somebody could not save waits for him, and never goes to the next user', async () => {
  const owner = vi.spyOn(agentService, 'getOwner').mockReturnValue('ann')
  const notes = createSavedSet(source)
  source.save.mockRejectedValueOnce(failure)
  await expect(notes.save('b1', ['of ann'])).rejects.toBe(failure)
  source.save.mockClear()

  owner.mockReturnValue('ben')
  OnlineStatusMonitor.setOnline()
  await vi.advanceTimersByTimeAsync(60000)
  expect(await notes.load('b1')).toEqual(['stored'])
  await flushSavedSets()
  expect(source.save).not.toHaveBeenCalled()

  owner.mockReturnValue('ann')
  await vi.advanceTimersByTimeAsync(60000)
  expect(source.save).toHaveBeenCalledExactlyOnceWith('b1', ['stored', 'of ann'])
  owner.mockRestore()
})

test('what is typed before anybody is known belongs to whoever comes first', async () => {
  const owner = vi.spyOn(agentService, 'getOwner').mockReturnValue(undefined)
  const notes = createSavedSet(source)
  const reading = PromiseUtils.createDeferred<string[]>()
  source.load.mockReturnValueOnce(reading.promise)
  const loaded = notes.load('b1')
  const saved = notes.save('b1', ['mine'])
  await vi.advanceTimersByTimeAsync(0)
  owner.mockReturnValue('ann')
  reading.resolve(['stored'])
  expect(await loaded).toEqual(['stored', 'mine'])
  await saved
  expect(source.save).toHaveBeenCalledExactlyOnceWith('b1', ['stored', 'mine'])
  owner.mockRestore()
})

test('an edit that was given up is not saved, neither now nor later', async () => {
  const notes = createSavedSet(source)
  await notes.load('b1')
  source.save.mockRejectedValueOnce(failure)
  await expect(notes.save('b1', ['given up'])).rejects.toBe(failure)
  void notes.saveWithin('b2', ['another'], 1000)
  notes.discard('b1')
  await vi.advanceTimersByTimeAsync(60000)
  expect(source.save.mock.calls.slice(1)).toEqual([['b2', ['stored', 'another']]])
})

test('a server that keeps silent does not keep anybody signed in', async () => {
  const notes = createSavedSet(source)
  await notes.load('b1')
  source.save.mockReturnValueOnce(new Promise(() => {}))
  void notes.save('b1', ['mine'])
  const settled = flushSavedSets()
  await vi.advanceTimersByTimeAsync(10_000)
  await expect(settled).resolves.toBeUndefined()
})

describe('what waits on the device', () => {
  /** Another page, or another tab, of the same application. */
  const openPage = () => createSavedSet({ ...source, waitingStates: createWaitingStates('notes') })
  let owner: MockInstance<() => string | undefined>

  beforeEach(async () => {
    vi.useRealTimers()
    owner = vi.spyOn(agentService, 'getOwner').mockReturnValue('ann')
    await deleteWaitingStates('ann')
    OnlineStatusMonitor.setOffline()
    source.load.mockRejectedValue(failure)
  })
  afterEach(() => {
    OnlineStatusMonitor.setOnline()
    owner.mockRestore()
  })
  function connect(): void {
    source.load.mockResolvedValue(['stored'])
    OnlineStatusMonitor.setOnline()
  }

  test('counts as saved without a network, and goes once from the page that is opened later', async () => {
    await openPage().save('b1', ['mine'])
    expect(openSystemExceptionToaster).not.toHaveBeenCalled()
    // Somebody else neither sees it nor sends it.
    owner.mockReturnValue('ben')
    connect()
    expect(await openPage().load('b1')).toEqual(['stored'])
    expect(source.save).not.toHaveBeenCalled()

    owner.mockReturnValue('ann')
    expect(await listWaitingSetNames('ann')).toEqual(['notes'])
    const page = openPage()
    expect(await page.load('b1')).toEqual(['stored', 'mine'])
    const otherTab = openPage()
    await expect.poll(() => listWaitingSetNames('ann')).toEqual([])
    expect([await page.flush('b1'), await otherTab.flush('b1')]).toEqual([true, true])
    expect(source.save).toHaveBeenCalledExactlyOnceWith('b1', ['stored', 'mine'])
  })

  test.each([
    ['first', 0, 1],
    ['last', 1, 0],
  ])(
    'holds what two tabs have written, also when the one that wrote %s connects first',
    async (_, one, two) => {
      const tabs = [openPage(), openPage()]
      source.load.mockResolvedValue(['stored'])
      for (const tab of tabs) await tab.load('b1')
      source.save.mockRejectedValue(failure)
      await tabs[one]?.save('b1', ['first'])
      await tabs[two]?.save('b1', ['second'])
      source.save.mockReset().mockResolvedValue(undefined)
      connect()
      expect([await tabs[0]?.flush('b1'), await tabs[1]?.flush('b1')]).toEqual([true, true])
      expect(await listWaitingSetNames('ann')).toEqual([])
      expect(source.save).toHaveBeenCalledExactlyOnceWith('b1', ['stored', 'first', 'second'])
    },
  )

  test('is not taken for saved when the server has refused it', async () => {
    connect()
    source.save.mockRejectedValue(failure)
    await expect(openPage().save('b1', ['mine'])).rejects.toBe(failure)
    expect(openSystemExceptionToaster).toHaveBeenCalled()
    expect(await listWaitingSetNames('ann')).toEqual(['notes'])
  })
})
