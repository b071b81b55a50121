import { createApp } from 'vue'
import { afterEach, expect, test } from 'vitest'
import UnsupportedBrowserPopup from '@/layouts/UnsupportedBrowserPopup.vue'
import { openUnsupportedBrowserPopup } from '@/platform/openUnsupportedBrowserPopup'

const app = createApp(UnsupportedBrowserPopup)

afterEach(() => app.unmount())

test('the hint stands over the page, offers what can be installed and closes on Escape', () => {
  const host = document.body.appendChild(document.createElement('div'))
  host.style.marginTop = '200vh'
  app.mount(host)
  openUnsupportedBrowserPopup({
    isProd: false,
    browserName: 'Old <b>browser</b>',
    brandName: 'Reader',
    customClass: '',
    os: 'Linux',
    artifactsUrls: { electron_linux: 'https://example.org/reader.deb', electron_mac: 'javascript:alert(1)' },
    storeLink: { ios: '', android: '' },
    portalPageUrl: '',
  })

  const popup = host.querySelector<HTMLElement>('[role=dialog]')!
  expect(popup.getBoundingClientRect().bottom).toBeLessThanOrEqual(innerHeight)
  expect(popup.innerText).toContain('Old <b>browser</b>')
  const offered = [...popup.querySelectorAll('a')].filter((link) => link.offsetParent)
  expect(offered.map(({ href }) => href)).toEqual(['https://example.org/reader.deb'])

  document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  expect(popup.checkVisibility()).toBe(false)
})
