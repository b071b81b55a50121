import { expect, test } from 'vitest'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

test('the first listener of an id hears every report, also when nothing changed', () => {
  const heard: string[] = []
  OnlineStatusMonitor.register({ id: 'a', notifyFn: (isOnline) => heard.push(`first ${isOnline}`) })
  OnlineStatusMonitor.register({ id: 'a', notifyFn: (isOnline) => heard.push(`second ${isOnline}`) })
  OnlineStatusMonitor.startListen()
  OnlineStatusMonitor.setOffline()
  window.dispatchEvent(new Event('offline'))
  expect(OnlineStatusMonitor.checkIsOnline()).toBe(false)
  window.dispatchEvent(new Event('online'))
  OnlineStatusMonitor.stopListen()
  window.dispatchEvent(new Event('offline'))
  OnlineStatusMonitor.unregister('a')
  OnlineStatusMonitor.setOnline()
  expect(heard).toEqual(['first false', 'first false', 'first true'])
})
