import { expect, test, vi } from 'vitest'
import { importWhenOnline } from '@/platform/importWhenOnline'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

test('code that could not be loaded is requested again when the application is online', async () => {
  const load = vi.fn().mockRejectedValueOnce(new Error('offline')).mockResolvedValue('code')
  const loading = importWhenOnline(load)
  await new Promise((resolve) => setTimeout(resolve))
  expect(load).toHaveBeenCalledOnce()
  OnlineStatusMonitor.setOnline()
  expect(await loading).toBe('code')
})
