import { beforeEach, expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { GoalSettings } from '@/data/documents/UserDocuments'
import { mountForTest } from '@/layouts/mountForTest'
import { MediaDetectorStore } from '@/layouts/MediaDetectorStore'
import DailyGoalPopup from '@/progress/goal/DailyGoalPopup.vue'

const saveSettings = vi.fn(async (_store: unknown, _settings: GoalSettings): Promise<void> => undefined)
const openSystemExceptionToaster = vi.fn(async () => undefined)
const onPopupEvent = vi.fn()

async function openPopup(settings?: GoalSettings): Promise<void> {
  const store = createStoreForTest({
    MediaDetectorStore,
    ActivityStore: {
      getters: { getUserActivitySettings: () => settings },
      actions: { saveUserActivitySettings: saveSettings },
    },
    ManagePopupStore: { actions: { openSystemExceptionToaster } },
  })
  await mountForTest(DailyGoalPopup, { store, props: { onPopupEvent } })
}

const findAll = (selector: string) => [
  ...document.querySelectorAll<HTMLInputElement>(`.popup-daily-goal ${selector}`),
]
const listSelectedDays = (): number[] =>
  findAll('.exceptions-item input').flatMap(({ checked }, day) => (checked ? [day] : []))
const clickSave = (): void => findAll('.popup-footer button').at(-1)?.click()

beforeEach(() => {
  vi.clearAllMocks()
  saveSettings.mockResolvedValue(undefined)
})

test('without a saved goal, the popup suggests 20 minutes on every day', async () => {
  await openPopup()
  expect(listSelectedDays()).toEqual([0, 1, 2, 3, 4, 5, 6])
  expect(findAll('.v-select__selection-text')[0]?.textContent).toBe('20 min')
})

test('a saved goal can be removed from all of its days', async () => {
  await openPopup({ goal: 45, changedAt: 1, weekdays: [1, 3].map((day) => ({ day, goal: 45 })) })
  expect(listSelectedDays()).toEqual([1, 3])
  expect(findAll('.v-select__selection-text')[0]?.textContent).toBe('45 min')
  findAll('.exceptions-item input')[1]?.click()
  await expect.poll(listSelectedDays).toEqual([3])
  findAll('.exceptions-item input')[3]?.click()
  await expect.poll(listSelectedDays).toEqual([])
  clickSave()
  await expect.poll(() => onPopupEvent.mock.calls).toHaveLength(1)
  expect(saveSettings.mock.lastCall?.[1]).toMatchObject({ goal: 45, weekdays: [] })
})

test('the popup stays open and shows an error if the goal cannot be saved', async () => {
  saveSettings.mockRejectedValue(new Error('away'))
  await openPopup()
  clickSave()
  await expect.poll(() => openSystemExceptionToaster.mock.calls).toHaveLength(1)
  expect(onPopupEvent).not.toHaveBeenCalled()
})
