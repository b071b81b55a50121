import type { Dayjs } from 'dayjs'
import { computed, ref } from 'vue'
import { AppConstants } from '@/core/constants/AppConstants'
import { useAppStore } from '@/core/store'
import { DateUtils } from '@/core/utilities/DateUtils'
import { useNow } from '@/core/utilities/useNow'
import { localize } from '@/i18n/LocalizationService'
import { filterBooks, listActivitiesByBook, listActivitiesByDate } from '@/progress/activity/listActivities'

const ONE_DAY = 1
const ALL_TIME = Infinity
const PERIODS = [7, 30, 90, 180]

function firstDateOf(period: number, today: Dayjs): string {
  if (period === ALL_TIME) return ''
  const first = period === ONE_DAY ? today : today.subtract(period, 'day')
  return first.format(AppConstants.USER_ACTIVITY_DATE_FORMAT)
}

/** The period as it stands beside the title of a report. */
export function describePeriod(period: number): string {
  if (period === ALL_TIME) return localize('MyActivity.period.allTime')
  const now = DateUtils.get()
  const [start, end] = [now.subtract(period, 'day'), now].map((day) => day.format('MMM D, YYYY'))
  return period === ONE_DAY ? String(end) : `${start} - ${end}`
}

/** What was read in the chosen period, of the books that were looked for. */
export function useActivityFilter() {
  const { getters } = useAppStore()
  const now = useNow()
  const period = ref(30)
  const filterText = ref('')

  const periods = [
    { title: localize('MyActivity.period.oneDay'), value: ONE_DAY },
    ...PERIODS.map((days) => ({ title: localize('MyActivity.period.lastDays', { days }), value: days })),
    { title: localize('MyActivity.period.allTime'), value: ALL_TIME },
  ]

  const firstDate = computed(() => firstDateOf(period.value, now.value))
  const days = computed(() => getters['ActivityStore/getUserActivity'](firstDate.value))
  const findBook = computed(() => getters['LibraryStore/getPublicationById'])
  const activitiesByBook = computed(() =>
    listActivitiesByBook(days.value, findBook.value, getters['ProgressStore/getPublicationProgress']),
  )
  const activitiesByDate = computed(() => listActivitiesByDate(days.value, findBook.value))

  return {
    period,
    periods,
    filterText,
    books: computed(() => filterBooks(activitiesByBook.value, filterText.value)),
    history: computed(() => filterBooks(activitiesByDate.value, filterText.value)),
  }
}
