import { expect, test, vi } from 'vitest'
import { AssetsManager } from '@/assets/AssetsManager'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { cardPaths } from '@/library/cards/createCardStoreForTest'
import { BookRecord } from '@/library/records/BookRecord'
import ActivityHistoryList from '@/progress/activity/ActivityHistoryList.vue'
import type { DayActivityView } from '@/progress/activity/listActivities'

const activities: DayActivityView[] = ['Fox', 'Owl', 'Hen'].map((name) => ({
  book: new BookRecord({ id: name, name }),
  date: '2025-07-31',
  goal: 20,
  totalWords: 4200,
  achievedGoal: false,
  readWords: 1400,
  changedAt: 0,
}))

test.each([
  ['the whole list', undefined, ['Fox', 'Owl', 'Hen'], '0h 30m'],
  ['the first page of a report', { from: 0, to: 2 }, ['Fox', 'Owl'], '0h 30m'],
  ['the second page of a report', { from: 2, to: 3 }, ['Hen'], undefined],
])(
  '%s shows its books, and the totals appear only on the first page',
  async (_title, renderedRows, names, time) => {
    vi.spyOn(AssetsManager, 'buildBookCoverPath').mockResolvedValue('')
    const store = createStoreForTest({ ContextStore: { getters: { isActivityGoalEnabled: () => true } } })
    const { element } = await mountForTest(ActivityHistoryList, {
      store,
      props: { activities, renderedRows },
      paths: cardPaths,
    })
    const getTexts = (selector: string) =>
      [...element.querySelectorAll(selector)].map(({ textContent }) => textContent?.trim())
    expect(getTexts('.activity-book-name')).toEqual(names)
    expect(getTexts('.activity-total strong')[3]).toBe(time)
    expect(getTexts('.activity-history-book > span')[0]).toBe('0:10h')
  },
)
