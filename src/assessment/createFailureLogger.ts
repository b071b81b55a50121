import type { Logger } from '@/core/logging/Logger'

/**
 * Creates a function that waits for one step of a task. If the step fails, the function only logs the error, so that
 * the task continues with its next step.
 */
export const createFailureLogger =
  (logger: Logger, message: string) =>
  (step: Promise<unknown>): Promise<unknown> =>
    step.catch((error) => logger.error(message, error))
