import { expect, test } from 'vitest'
import { restoreScrollOnReturn } from '@/platform/restoreScrollOnReturn'

test('a page that Safari shows from its top after "Back" scrolls to where the user was', () => {
  restoreScrollOnReturn()
  document.body.style.height = '5000px'
  window.scrollTo(0, 900)
  window.dispatchEvent(new PageTransitionEvent('pagehide', { persisted: true }))
  window.scrollTo(0, 0)
  window.dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true }))
  expect(window.scrollY).toBe(900)
})
