import { PromiseUtils } from '@/core/utilities/PromiseUtils'

const PAUSE_STEP = 10000
const LONGEST_PAUSE = 60000

/** Asks again and again, with growing pauses, until the server says that it is healthy. */
export class ConnectionChecker {
  isOffline = false
  inquiryTimer = 0

  constructor(
    private readonly isHealthy: () => Promise<boolean>,
    private readonly onHealthy: () => void,
  ) {}

  async startChecking(): Promise<void> {
    if (this.isOffline) return
    this.isOffline = true
    while (this.isOffline) {
      this.inquiryTimer = Math.min(this.inquiryTimer + PAUSE_STEP, LONGEST_PAUSE)
      await PromiseUtils.wait(this.inquiryTimer)
      if (await this.isHealthy()) {
        this.onHealthy()
        this.stopChecking()
      }
    }
  }

  stopChecking(): void {
    this.isOffline = false
    this.inquiryTimer = 0
  }
}
