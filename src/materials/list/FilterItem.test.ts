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

test('Escape closes the list of tags first, and the side panel only when it is pressed again', async () => {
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

test('a click on a note closes the list of tags before the note gets the event', async () => {
  const { element } = await mountFilter()
  await userEvent.click(element.querySelector('.tags-filter-button')!)
  const note = document.createElement('button')
  const countTagLists = vi.fn(() => element.querySelectorAll('.tags-filter').length)
  note.textContent = 'A note'
  note.addEventListener('click', countTagLists)
  element.append(note)
  expect(countTagLists()).toBe(1)
  await userEvent.click(note)
  expect(countTagLists).toHaveLastReturnedWith(0)
})
