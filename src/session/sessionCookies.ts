import { omit } from 'es-toolkit'
import { ApprovalStatuses } from '@/core/constants/account/ApprovalStatuses'
import { CookieUtils } from '@/core/storage/CookieUtils'
import type { UserRecord } from '@/session/UserProfile'
import { omitPasswords } from '@/session/omitPasswords'

/** Copies the session to cookies, for pages outside of the application. */
export const sessionCookies = {
  write(runId: string, user: UserRecord): void {
    CookieUtils.setCookie('runId', runId)
    sessionCookies.writeUser(user)
    CookieUtils.setCookie('userId', user.id)
    CookieUtils.setCookie('isGuest', user.active === ApprovalStatuses.UNKNOWN)
  },
  writeUser: (user: UserRecord): void => CookieUtils.setCookie('user', omit(omitPasswords(user), ['sync'])),
  remove: (): void => ['runId', 'user', 'userId', 'isGuest'].forEach(CookieUtils.deleteCookie),
}
