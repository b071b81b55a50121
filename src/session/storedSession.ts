import { getLogger } from '@/core/logging/Logger'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import type { UserRecord } from '@/session/UserProfile'

const SESSION = 'session'
const GUEST = 'guest_session'
const BANNER = 'assessment-banner'

const logger = getLogger('storedSession')

const readText = (group: string, key: string): string =>
  String(UnifiedSettingService.getSetting(group, key) ?? '')

/** In force at once; on a full device the session ends with the page. */
function write(group: string, values: Record<string, unknown>): void {
  for (const [key, value] of Object.entries(values)) {
    UnifiedSettingService.setSetting(group, key, value).catch((error) =>
      logger.warn(`${key} will not outlive this page: ${error}`),
    )
  }
}

/** The session and the guest identity of this device. */
export const storedSession = {
  getProfile: (): UserRecord =>
    (UnifiedSettingService.getSetting(SESSION, 'profile') as UserRecord | null | undefined) ?? {},
  setProfile: (profile: UserRecord): void => write(SESSION, { profile }),
  getSessionId: (): string => readText(SESSION, 'SID'),
  getRunId: (): string => readText(SESSION, 'runId'),
  save: (session: { profile: UserRecord; SID: string; runId: string }): void => write(SESSION, session),
  clearSession: (): void => write(SESSION, { profile: null, SID: null, runId: null }),
  clearAll: (): void => UnifiedSettingService.clearGroup(SESSION),

  isAssessmentBannerVisible: (): boolean => UnifiedSettingService.getSetting(SESSION, BANNER) !== false,
  setAssessmentBannerVisible: (isVisible: boolean): void => write(SESSION, { [BANNER]: isVisible }),

  /** "" when this device has no guest, or its guest has become a registered user. */
  getGuestId: (): string => readText(GUEST, 'guest_userId'),
  setGuestId: (id: string | null): void => write(GUEST, { guest_userId: id }),
}
