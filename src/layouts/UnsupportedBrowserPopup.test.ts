/*
 * Mounts the popup once, then drives it from outside through openUnsupportedBrowserPopup,
 * pagePopups and the router. The same popup is opened three times and closed in a different way
 * each time, so each step needs the previous one to have left it closed.
 */
import { expect, test } from 'vitest'
import { pagePopups } from '@/controls/popups/pagePopups'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import UnsupportedBrowserPopup from '@/layouts/UnsupportedBrowserPopup.vue'
import { openUnsupportedBrowserPopup } from '@/platform/openUnsupportedBrowserPopup'

test('the popup for old browsers has only safe links, and closes on Escape, on Back and on a new page', async () => {
  const { element, router } = await mountForTest(UnsupportedBrowserPopup, { store: createStoreForTest({}) })
  // The popup must be visible even if its parent is not.
  element.style.marginTop = '200vh'
  // The browser name contains markup and one URL has a script scheme. The checks below expect the
  // name as literal text and only the https link.
  const suggestion = {
    isProd: false,
    browserName: 'Old <b>browser</b>',
    brandName: 'Reader',
    customClass: '',
    os: 'Linux',
    artifactsUrls: { electron_linux: 'https://example.org/reader.deb', electron_mac: 'javascript:alert(1)' },
    storeLink: { ios: '', android: '' },
    portalPageUrl: '',
  }
  openUnsupportedBrowserPopup(suggestion)

  const popup = element.querySelector<HTMLElement>('[role=dialog]')!
  expect(popup.getBoundingClientRect().bottom).toBeLessThanOrEqual(innerHeight)
  expect(popup.innerText).toContain('Old <b>browser</b>')
  // offsetParent is null for a link that is not displayed, so links that are in the DOM but hidden
  // do not count.
  const visibleLinks = [...popup.querySelectorAll('a')].filter((link) => link.offsetParent)
  expect(visibleLinks.map(({ href }) => href)).toEqual(['https://example.org/reader.deb'])

  document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  expect(popup.checkVisibility()).toBe(false)

  const reopen = async () => {
    openUnsupportedBrowserPopup(suggestion)
    // The next step closes the popup through pagePopups or by navigation, so wait until pagePopups
    // reports it as open.
    await expect.poll(pagePopups.isAnyOpen).toBe(true)
  }
  await reopen()
  pagePopups.closeLast()
  expect(popup.checkVisibility()).toBe(false)
  await expect.poll(pagePopups.isAnyOpen).toBe(false)
  await reopen()
  await router.push('/about')
  await expect.poll(() => popup.checkVisibility()).toBe(false)
})
