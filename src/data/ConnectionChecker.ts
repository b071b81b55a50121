import { GrowingPause } from '@/data/GrowingPause'

/** Checks the server again and again, with growing pauses, until it is healthy. */
export class ConnectionChecker {
  private isChecking = false
  private readonly pause = new GrowingPause()

  constructor(
    private readonly isHealthy: () => Promise<boolean>,
    private readonly onHealthy: () => void,
  ) {}

  /** Does nothing if checks are running already. */
  async startChecking(): Promise<void> {
    if (this.isChecking) return
    this.isChecking = true
    do await this.pause.wait()
    while (!(await this.isHealthy()))
    this.isChecking = false
    this.pause.reset()
    this.onHealthy()
  }
}
