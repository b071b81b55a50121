/*
 * Runs the real ZoomStore against the page's viewport element and AppSettings. A successful change
 * comes first, because its saved level is what the failed change must leave alone and what a
 * second store must then load.
 */
import { expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { AppSettings } from '@/core/settings/AppSettings'
import { ZoomStore } from '@/layouts/ZoomStore'

const getViewportContent = (): string =>
  document.querySelector<HTMLMetaElement>('meta[name="viewport"]')?.content ?? ''

test('a zoom level is saved only if it could be applied', async () => {
  const store = createStoreForTest({ ZoomStore })
  await store.dispatch('ZoomStore/changeZoomType', { type: 'small' })
  expect(getViewportContent()).toContain('minimum-scale=0.7')

  // Only the next query fails, which is the one applyZoom makes to find the viewport element.
  vi.spyOn(document, 'querySelector').mockImplementationOnce(() => {
    throw new Error('no head')
  })
  const errorHandler = vi.fn()
  await store.dispatch('ZoomStore/changeZoomType', { type: 'normal', errorHandler })
  expect(errorHandler).toHaveBeenCalledOnce()
  expect(AppSettings.getZoomType()).toBe('small')

  // A new store starts with an empty zoom type, so the level can only come from the settings.
  const restarted = createStoreForTest({ ZoomStore })
  await restarted.dispatch('ZoomStore/init')
  expect(restarted.getters['ZoomStore/getZoomType']).toBe('small')
})
