import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { AssetsManager } from '@/assets/AssetsManager'
import { createStoreForTest } from '@/core/createStoreForTest'
import { DateUtils } from '@/core/utilities/DateUtils'
import { mountForTest } from '@/layouts/mountForTest'
import { cardPaths } from '@/library/cards/createCardStoreForTest'
import { createProgressSummary } from '@/library/records/PublicationProgressSummary'
import { ActivityStore } from '@/progress/ActivityStore'
import MyActivity from '@/progress/activity/MyActivity.vue'

test.each([
  ['All (150)', '.activity-list-row'],
  ['History', '.activity-history-book'],
])(
  'a long list on the tab "%s" is rendered step by step while the user scrolls',
  async (tab, rowSelector) => {
    await page.viewport(1400, 900)
    vi.spyOn(AssetsManager, 'buildBookCoverPath').mockResolvedValue('')
    const store = createStoreForTest({
      ActivityStore,
      ContextStore: { getters: { isActivityGoalEnabled: () => true } },
      LibraryStore: { getters: { getPublicationById: () => () => null } },
      ProgressStore: { getters: { getPublicationProgress: () => () => createProgressSummary() } },
    })
    const publications = Object.fromEntries(
      Array.from({ length: 150 }, (_none, index) => [`book-${index}`, { readWords: 140, changedAt: index }]),
    )
    const today = { date: DateUtils.get().format('YYYY-MM-DD'), minutesRead: 150, publications }
    store.commit('ActivityStore/setUserActivity', { activity: [today as never] })
    const { element } = await mountForTest(MyActivity, { store, paths: cardPaths })
    await page.getByRole('tab', { name: tab }).click()
    const listRows = () => [...element.querySelectorAll(rowSelector)]
    await expect.poll(listRows).toHaveLength(100)
    listRows().at(-1)?.scrollIntoView()
    await expect.poll(listRows).toHaveLength(150)
  },
)
