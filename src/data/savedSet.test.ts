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
  merge: (stored: string[], unsaved: string[]) => [...new Set([...stored, ...unsaved])],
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

test('a set that was never loaded is loaded and merged before it is saved', async () => {
  const notes = createSavedSet(source)
  source.load.mockRejectedValueOnce(failure)
  await expect(notes.save('b1', ['unsaved'])).rejects.toBe(failure)
  expect(source.save).not.toHaveBeenCalled()
  expect(await notes.load('b1')).toEqual(['stored', 'unsaved'])
  await flushSavedSets()
  expect(source.save).toHaveBeenCalledExactlyOnceWith('b1', ['stored', 'unsaved'])
})

test('of the changes made while a save is running, only the last one is saved', async () => {
  const notes = createSavedSet(source)
  await notes.load('b1')
  const saving = PromiseUtils.createDeferred()
  source.save.mockReturnValueOnce(saving.promise)
  const first = notes.save('b1', ['0'])
  await vi.advanceTimersByTimeAsync(0)
  const later = Array.from({ length: 99 }, (_none, index) => notes.save('b1', [`${index + 1}`]))
  saving.resolve()
  await first
  await Promise.all(later)
  expect(source.save.mock.calls).toEqual([
    ['b1', ['0']],
    ['b1', ['99']],
  ])
})

test('failed saves are repeated after a minute and when online again, and show one message', async () => {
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

test('a change made before the databases are open is saved when they open', async () => {
  const notes = createSavedSet(source)
  source.load.mockRejectedValueOnce(failure)
  await expect(notes.save('b1', ['unsaved'])).rejects.toBe(failure)
  agentEvents.trigger('init', 'ann')
  await vi.advanceTimersByTimeAsync(0)
  expect(source.save).toHaveBeenCalledExactlyOnceWith('b1', ['stored', 'unsaved'])
})

test('the change of a new guest who is offline shows no error and is saved when online again', async () => {
  const notes = createSavedSet(source)
  OnlineStatusMonitor.setOffline()
  source.load.mockRejectedValueOnce(failure)
  await expect(notes.save('b1', ['read'])).rejects.toBe(failure)
  expect(openSystemExceptionToaster).not.toHaveBeenCalled()
  OnlineStatusMonitor.setOnline()
  await vi.advanceTimersByTimeAsync(0)
  expect(source.save).toHaveBeenCalledExactlyOnceWith('b1', ['stored', 'read'])
})

test('a set that is loaded during a change includes that change', async () => {
  const notes = createSavedSet(source)
  await notes.load('b1')
  const loading = PromiseUtils.createDeferred<string[]>()
  source.load.mockReturnValueOnce(loading.promise)
  const loaded = notes.load('b1')
  const saved = notes.save('b1', ['stored', 'unsaved'])
  await vi.advanceTimersByTimeAsync(0)
  loading.resolve(['stored'])
  expect(await loaded).toEqual(['stored', 'unsaved'])
  await saved
})

test('unsaved changes wait until their user signs in again, and are never saved for another user', async () => {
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

test('a change is not saved if its user signs out while the stored set is loading', async () => {
  const owner = vi.spyOn(agentService, 'getOwner').mockReturnValue('cleo')
  source.load.mockImplementationOnce(async () => {
    owner.mockReturnValue('dan')
    return ['of dan']
  })
  await expect(createSavedSet(source).save('b1', ['of cleo'])).rejects.toThrow('signed out')
  expect(source.save).not.toHaveBeenCalled()

  owner.mockReturnValue('cleo')
  await vi.advanceTimersByTimeAsync(60000)
  expect(source.save).toHaveBeenCalledExactlyOnceWith('b1', ['stored', 'of cleo'])
  owner.mockRestore()
})

test('changes made before the first user is set are saved for that user', async () => {
  const owner = vi.spyOn(agentService, 'getOwner').mockReturnValue(undefined)
  const notes = createSavedSet(source)
  const loading = PromiseUtils.createDeferred<string[]>()
  source.load.mockReturnValueOnce(loading.promise)
  const loaded = notes.load('b1')
  const saved = notes.save('b1', ['unsaved'])
  await vi.advanceTimersByTimeAsync(0)
  owner.mockReturnValue('ann')
  loading.resolve(['stored'])
  expect(await loaded).toEqual(['stored', 'unsaved'])
  await saved
  expect(source.save).toHaveBeenCalledExactlyOnceWith('b1', ['stored', 'unsaved'])
  owner.mockRestore()
})

test('discarded changes are never saved, and other keys are not affected', async () => {
  const notes = createSavedSet(source)
  await notes.load('b1')
  source.save.mockRejectedValueOnce(failure)
  await expect(notes.save('b1', ['discarded'])).rejects.toBe(failure)
  void notes.saveWithin('b2', ['another'], 1000)
  notes.discard('b1')
  await vi.advanceTimersByTimeAsync(60000)
  expect(source.save.mock.calls.slice(1)).toEqual([['b2', ['stored', 'another']]])
})

test('a server that does not respond cannot prevent signing out', async () => {
  const notes = createSavedSet(source)
  await notes.load('b1')
  source.save.mockReturnValueOnce(new Promise(() => {}))
  void notes.save('b1', ['unsaved'])
  const flushed = flushSavedSets()
  await vi.advanceTimersByTimeAsync(10_000)
  await expect(flushed).resolves.toBeUndefined()
})

describe('waiting states', () => {
  /** Each call acts like another page or tab of the application. */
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
  function goOnline(): void {
    source.load.mockResolvedValue(['stored'])
    OnlineStatusMonitor.setOnline()
  }

  test('a change made offline counts as saved, and is sent once by a page that is opened later', async () => {
    await openPage().save('b1', ['unsaved'])
    expect(openSystemExceptionToaster).not.toHaveBeenCalled()
    // Another user neither sees nor saves it.
    owner.mockReturnValue('ben')
    goOnline()
    expect(await openPage().load('b1')).toEqual(['stored'])
    expect(source.save).not.toHaveBeenCalled()

    owner.mockReturnValue('ann')
    expect(await listWaitingSetNames('ann')).toEqual(['notes'])
    const page = openPage()
    expect(await page.load('b1')).toEqual(['stored', 'unsaved'])
    const otherTab = openPage()
    await expect.poll(() => listWaitingSetNames('ann')).toEqual([])
    expect([await page.flush('b1'), await otherTab.flush('b1')]).toEqual([true, true])
    expect(source.save).toHaveBeenCalledExactlyOnceWith('b1', ['stored', 'unsaved'])
  })

  test.each([
    ['first', 0, 1],
    ['last', 1, 0],
  ])(
    'the changes of two offline tabs are merged when the tab with the %s change saves first',
    async (_title, firstTab, lastTab) => {
      const tabs = [openPage(), openPage()]
      source.load.mockResolvedValue(['stored'])
      for (const tab of tabs) await tab.load('b1')
      source.save.mockRejectedValue(failure)
      await tabs[firstTab]?.save('b1', ['first'])
      await tabs[lastTab]?.save('b1', ['second'])
      source.save.mockReset().mockResolvedValue(undefined)
      goOnline()
      expect([await tabs[0]?.flush('b1'), await tabs[1]?.flush('b1')]).toEqual([true, true])
      expect(await listWaitingSetNames('ann')).toEqual([])
      expect(source.save).toHaveBeenCalledExactlyOnceWith('b1', ['stored', 'first', 'second'])
    },
  )

  test('a change that another tab makes during a save keeps waiting', async () => {
    const states = createWaitingStates('notes')
    const { mark } = await states.put('ann', 'b1', ['saved'], source.merge)
    await states.put('ann', 'b1', ['later'], source.merge)
    await states.remove('ann', 'b1', mark)
    // Belongs to another kind of set.
    await createWaitingStates('drafts').put('ann', 'b1', ['draft'], source.merge)
    expect(await states.list('ann')).toEqual([['b1', ['saved', 'later']]])
  })

  test('a change that the server refuses does not count as saved', async () => {
    goOnline()
    source.save.mockRejectedValue(failure)
    await expect(openPage().save('b1', ['unsaved'])).rejects.toBe(failure)
    expect(openSystemExceptionToaster).toHaveBeenCalled()
    expect(await listWaitingSetNames('ann')).toEqual(['notes'])
  })
})
