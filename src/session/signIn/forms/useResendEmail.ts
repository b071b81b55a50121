import { computed, onScopeDispose, ref } from 'vue'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/store'
import { localize } from '@/i18n/LocalizationService'

const WAITING_SECONDS = 60

/** Sends the confirmation email of a registration again, at most once a minute. */
export function useResendEmail(loggerName: string) {
  const logger = getLogger(loggerName)
  const { getters, dispatch } = useAppStore()
  const secondsLeft = ref(0)
  let timer: ReturnType<typeof setInterval> | undefined

  function countDown(): void {
    secondsLeft.value -= 1
    if (secondsLeft.value === 0) clearInterval(timer)
  }

  const canResend = computed(
    () => secondsLeft.value === 0 && getters['LoginStore/getRegistrationEmailStored'] !== '',
  )

  async function resendEmail(): Promise<void> {
    if (!canResend.value) return
    secondsLeft.value = WAITING_SECONDS
    timer = setInterval(countDown, 1000)
    try {
      // Sends the whole registration again, after which the server sends another email.
      await dispatch('LoginStore/applyRegistrationData')
    } catch (error) {
      logger.error(
        `The confirmation email was not sent again: ${(error as { status?: number } | undefined)?.status}`,
      )
    }
  }

  onScopeDispose(() => clearInterval(timer))

  return {
    canResend,
    resendEmail,
    buttonLabel: computed(() =>
      secondsLeft.value
        ? localize('App.Login.registration.sendCounter.label').replace('<count>', String(secondsLeft.value))
        : localize('App.Login.registration.resend.label'),
    ),
  }
}
