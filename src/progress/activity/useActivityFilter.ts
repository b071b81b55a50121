import type { Dayjs } from 'dayjs'
import { computed, ref } from 'vue'
import { AppConstants } from '@/core/constants/AppConstants'
import { useAppStore } from '@/core/store'
import { DateUtils } from '@/core/utilities/DateUtils'
import { useNow } from '@/core/utilities/useNow'
import { localize } from '@/i18n/LocalizationService'
import { filterBooks, listActivitiesByBook, listActivitiesByDate } from '@/progress/activity/listActivities'

// Periods, in days.
const ONE_DAY = 1
const ALL_TIME = Infinity
const LAST_DAYS = [7, 30, 90, 180]

/**
 * Returns the first day of the period as "YYYY-MM-DD", or '' if there is no limit. "Last 7 days" means today and the
 * 7 days before it.
 */
function getFirstDate(period: number, today: Dayjs): string {
  if (period === ALL_TIME) return ''
  const first = period === ONE_DAY ? today : today.subtract(period, 'day')
  return first.format(AppConstants.USER_ACTIVITY_DATE_FORMAT)
}

/** Formats the period for the title of a report. */
export function formatPeriod(period: number): string {
  if (period === ALL_TIME) return localize('MyActivity.period.allTime')
  const formatDay = (day: Dayjs): string => day.format('MMM D, YYYY')
  const today = DateUtils.get()
  if (period === ONE_DAY) return formatDay(today)
  return `${formatDay(today.subtract(period, 'day'))} - ${formatDay(today)}`
}

/** Lists what the user read in the selected period, limited to the books that match the search text. */
export function useActivityFilter() {
  const { getters } = useAppStore()
  const now = useNow()
  const period = ref(30)
  const filterText = ref('')

  const periods = [
    { title: localize('MyActivity.period.oneDay'), value: ONE_DAY },
    ...LAST_DAYS.map((days) => ({ title: localize('MyActivity.period.lastDays', { days }), value: days })),
    { title: localize('MyActivity.period.allTime'), value: ALL_TIME },
  ]

  const firstDate = computed(() => getFirstDate(period.value, now.value))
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
