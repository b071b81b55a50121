import { afterEach, expect, test, vi } from 'vitest'
import { installConsoleSwitch } from '@/layouts/errors/installConsoleSwitch'

const { log } = console

afterEach(() => {
  window.showConsoleLogs?.()
  console.log = log
  localStorage.removeItem('showLogs')
})

test.each([
  [null, 'false', 0],
  ['yes', 'false', 0],
  ['true', 'true', 1],
])('stored %s becomes %s, and the console writes %i lines', (stored, kept, lines) => {
  if (stored) localStorage.setItem('showLogs', stored)
  const written = (console.log = vi.fn())

  installConsoleSwitch()
  console.log('x')

  expect(written).toHaveBeenCalledTimes(lines)
  expect(localStorage.getItem('showLogs')).toBe(kept)

  window.showConsoleLogs?.()
  console.log('x')
  expect(written).toHaveBeenCalledTimes(lines + 1)
  expect(localStorage.getItem('showLogs')).toBe('true')
})
