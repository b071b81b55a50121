import { expect, test } from 'vitest'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

test('a listener is called for every event, even if the status is the same, and a second listener with its id is ignored', () => {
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
