import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import FilterItem from '@/materials/list/FilterItem.vue'

const mountFilter = () =>
  mountForTest(FilterItem, {
    store: createStoreForTest({ ReadingSettingsStore: { getters: { isNightTheme: () => false } } }),
    props: { externalData: { items: [] }, tagsList: ['sea'] },
  })

test('Escape first closes the list of hashtags, and the side panel only when it is pressed again', async () => {
  const { element } = await mountFilter()
  const closePanel = vi.fn((event: KeyboardEvent) => event.key === 'Escape' && !event.defaultPrevented)
  element.addEventListener('keydown', closePanel)
  const button = element.querySelector<HTMLElement>('.tags-filter-button')!
  button.focus()
  await userEvent.keyboard('{Enter}{Tab}{Escape}{Escape}')
  expect(document.activeElement).toBe(button)
  expect(element.querySelector('.tags-filter')).toBeNull()
  expect(closePanel.mock.results.slice(-2).map(({ value }) => value as unknown)).toEqual([false, true])
})

test('a click on a note closes the list of hashtags before the note receives the event', async () => {
  const { element } = await mountFilter()
  await userEvent.click(element.querySelector('.tags-filter-button')!)
  const note = document.createElement('button')
  const countHashtagPanels = vi.fn(() => element.querySelectorAll('.tags-filter').length)
  note.textContent = 'A note'
  note.addEventListener('click', countHashtagPanels)
  element.append(note)
  expect(countHashtagPanels()).toBe(1)
  await userEvent.click(note)
  expect(countHashtagPanels).toHaveLastReturnedWith(0)
})
