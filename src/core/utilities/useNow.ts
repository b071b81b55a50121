import type { Dayjs } from 'dayjs'
import { onScopeDispose, shallowRef, type ShallowRef } from 'vue'
import { DateUtils } from '@/core/utilities/DateUtils'

const MINUTE = 60_000

/** The time to the minute: what a page says of today goes on with the day while the page stays open. */
export function useNow(): Readonly<ShallowRef<Dayjs>> {
  const now = shallowRef(DateUtils.get())
  const timer = setInterval(() => (now.value = DateUtils.get()), MINUTE)
  onScopeDispose(() => clearInterval(timer))
  return now
}
