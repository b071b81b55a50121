import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import FilterItem from '@/materials/list/FilterItem.vue'

test('Escape takes away the list of tags first, then the panel around it', async () => {
  const store = createStoreForTest({ ReadingSettingsStore: { getters: { isNightTheme: () => false } } })
  const props = { externalData: { items: [] }, tagsList: ['sea'] }
  const { element } = await mountForTest(FilterItem, { store, props })
  const closePanel = vi.fn((event: KeyboardEvent) => event.key === 'Escape' && !event.defaultPrevented)
  element.addEventListener('keydown', closePanel)
  const button = element.querySelector<HTMLElement>('.tags-filter-button')!
  button.focus()
  await userEvent.keyboard('{Enter}{Tab}{Escape}{Escape}')
  expect(document.activeElement).toBe(button)
  expect(element.querySelector('.tags-filter')).toBeNull()
  expect(closePanel.mock.results.slice(-2).map(({ value }) => value as unknown)).toEqual([false, true])
})
