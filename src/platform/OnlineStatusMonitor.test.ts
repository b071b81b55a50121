import { expect, test } from 'vitest'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

test('listeners are called for every event, even if the status is the same, but only one for each id', () => {
  const calls: string[] = []
  OnlineStatusMonitor.register({ id: 'a', notifyFn: (isOnline) => calls.push(`first ${isOnline}`) })
  OnlineStatusMonitor.register({ id: 'a', notifyFn: (isOnline) => calls.push(`second ${isOnline}`) })
  OnlineStatusMonitor.startListen()
  OnlineStatusMonitor.setOffline()
  window.dispatchEvent(new Event('offline'))
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(false)
  window.dispatchEvent(new Event('online'))
  OnlineStatusMonitor.stopListen()
  window.dispatchEvent(new Event('offline'))
  OnlineStatusMonitor.unregister('a')
  OnlineStatusMonitor.setOnline()
  expect(calls).toEqual(['first false', 'first false', 'first true'])
})
