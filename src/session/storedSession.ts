import { getLogger } from '@/core/logging/Logger'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import type { UserRecord } from '@/session/UserProfile'

const SESSION = 'session'
const GUEST = 'guest_session'
const BANNER = 'assessment-banner'

const logger = getLogger('storedSession')

const getStringSetting = (group: string, key: string): string =>
  String(UnifiedSettingService.getSetting(group, key) ?? '')

/** Sets the values in memory, then stores them. If the device is full, they are lost when the page closes. */
function saveSettings(group: string, values: Record<string, unknown>): void {
  for (const [key, value] of Object.entries(values)) {
    UnifiedSettingService.setSetting(group, key, value).catch((error) =>
      logger.warn(`${key} was not stored and will be lost with this page: ${error}`),
    )
  }
}

/** The session and the guest id in the settings on this device. */
export const storedSession = {
  getProfile: (): UserRecord =>
    (UnifiedSettingService.getSetting(SESSION, 'profile') as UserRecord | null | undefined) ?? {},
  setProfile: (profile: UserRecord): void => saveSettings(SESSION, { profile }),
  getSessionId: (): string => getStringSetting(SESSION, 'SID'),
  getRunId: (): string => getStringSetting(SESSION, 'runId'),
  save: (session: { profile: UserRecord; SID: string; runId: string }): void =>
    saveSettings(SESSION, session),
  clearSession: (): void => saveSettings(SESSION, { profile: null, SID: null, runId: null }),
  /** Resets the session, and whether the assessment banner is visible, but only in memory. */
  resetValues: (): void => UnifiedSettingService.clearGroup(SESSION),

  isAssessmentBannerVisible: (): boolean => UnifiedSettingService.getSetting(SESSION, BANNER) !== false,
  setAssessmentBannerVisible: (isVisible: boolean): void => saveSettings(SESSION, { [BANNER]: isVisible }),

  /** Returns "" if this device has no guest, or if the guest has become a registered user. */
  getGuestId: (): string => getStringSetting(GUEST, 'guest_userId'),
  setGuestId: (id: string | null): void => saveSettings(GUEST, { guest_userId: id }),
}
