import { beforeEach, expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { GoalSettings } from '@/data/documents/UserDocuments'
import { mountForTest } from '@/layouts/mountForTest'
import { MediaDetectorStore } from '@/layouts/MediaDetectorStore'
import DailyGoalPopup from '@/progress/goal/DailyGoalPopup.vue'

const save = vi.fn(async (_store: unknown, _settings: GoalSettings): Promise<void> => undefined)
const openSystemExceptionToaster = vi.fn(async () => undefined)
const onPopupEvent = vi.fn()

async function open(settings?: GoalSettings): Promise<void> {
  const store = createStoreForTest({
    MediaDetectorStore,
    ActivityStore: {
      getters: { getUserActivitySettings: () => settings },
      actions: { saveUserActivitySettings: save },
    },
    ManagePopupStore: { actions: { openSystemExceptionToaster } },
  })
  await mountForTest(DailyGoalPopup, { store, props: { onPopupEvent } })
}

const findAll = (selector: string) => [
  ...document.querySelectorAll<HTMLInputElement>(`.popup-daily-goal ${selector}`),
]
const listDays = (): number[] =>
  findAll('.exceptions-item input').flatMap(({ checked }, day) => (checked ? [day] : []))
const pressSave = (): void => findAll('.popup-footer button').at(-1)?.click()

beforeEach(() => {
  vi.clearAllMocks()
  save.mockResolvedValue(undefined)
})

test('who has no goal yet is offered 20 minutes on every day', async () => {
  await open()
  expect(listDays()).toEqual([0, 1, 2, 3, 4, 5, 6])
  expect(findAll('.v-select__selection-text')[0]?.textContent).toBe('20 min')
})

test('the goal of two days is shown, and can be given up for all of them', async () => {
  await open({ goal: 45, changedAt: 1, weekdays: [1, 3].map((day) => ({ day, goal: 45 })) })
  expect(listDays()).toEqual([1, 3])
  expect(findAll('.v-select__selection-text')[0]?.textContent).toBe('45 min')
  findAll('.exceptions-item input')[1]?.click()
  await expect.poll(listDays).toEqual([3])
  findAll('.exceptions-item input')[3]?.click()
  await expect.poll(listDays).toEqual([])
  pressSave()
  await expect.poll(() => onPopupEvent.mock.calls).toHaveLength(1)
  expect(save.mock.lastCall?.[1]).toMatchObject({ goal: 45, weekdays: [] })
})

test('a goal that was not saved stays on the screen, with a word of it', async () => {
  save.mockRejectedValue(new Error('away'))
  await open()
  pressSave()
  await expect.poll(() => openSystemExceptionToaster.mock.calls).toHaveLength(1)
  expect(onPopupEvent).not.toHaveBeenCalled()
})
