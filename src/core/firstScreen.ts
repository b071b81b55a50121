import { PromiseUtils } from '@/core/utilities/PromiseUtils'

/** Resolved when the first page stands: what it does not need begins then. */
export const firstScreen = PromiseUtils.createDeferred()
