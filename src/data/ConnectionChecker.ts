import { PromiseUtils } from '@/core/utilities/PromiseUtils'

/** In ms. The first pause takes this time. Each further pause is longer by the same time, up to `MAX_PAUSE`. */
const PAUSE_STEP = 10000
const MAX_PAUSE = 60000

/** Checks the server again and again, with growing pauses, until it is healthy. */
export class ConnectionChecker {
  /** True while checks are running. The application can still be online then. */
  isOffline = false
  /** The pause before the next check, in ms. */
  inquiryTimer = 0

  private resetTimer?: ReturnType<typeof setTimeout>

  /** With `remembersPause`, the pauses continue to grow if the next checks start within `MAX_PAUSE`. */
  constructor(
    private readonly isHealthy: () => Promise<boolean>,
    private readonly onHealthy: () => void,
    private readonly options: { remembersPause?: boolean } = {},
  ) {}

  async startChecking(): Promise<void> {
    if (this.isOffline) return
    this.isOffline = true
    clearTimeout(this.resetTimer)
    while (this.isOffline) {
      this.inquiryTimer = Math.min(this.inquiryTimer + PAUSE_STEP, MAX_PAUSE)
      await PromiseUtils.wait(this.inquiryTimer)
      if (await this.isHealthy()) {
        this.onHealthy()
        this.stopChecking()
      }
    }
  }

  stopChecking(): void {
    this.isOffline = false
    const resetPause = (): void => void (this.inquiryTimer = 0)
    if (this.options.remembersPause) this.resetTimer = setTimeout(resetPause, MAX_PAUSE)
    else resetPause()
  }
}
