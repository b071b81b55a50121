import { PromiseUtils } from '@/core/utilities/PromiseUtils'

/** Resolved when the first page stands, with what one looks at it for: what it does not need begins then. */
export const firstScreen = PromiseUtils.createDeferred()
