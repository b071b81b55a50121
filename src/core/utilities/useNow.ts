import type { Dayjs } from 'dayjs'
import { onScopeDispose, shallowRef, type ShallowRef } from 'vue'
import { DateUtils } from '@/core/utilities/DateUtils'

const MINUTE_IN_MS = 60_000

/** Returns the current time and updates it every minute, so that a page which stays open does not show old dates. */
export function useNow(): Readonly<ShallowRef<Dayjs>> {
  const now = shallowRef(DateUtils.get())
  const timer = setInterval(() => (now.value = DateUtils.get()), MINUTE_IN_MS)
  onScopeDispose(() => clearInterval(timer))
  return now
}
