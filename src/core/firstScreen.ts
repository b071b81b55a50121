import { PromiseUtils } from '@/core/utilities/PromiseUtils'

/** Resolved when the first page is rendered with its content. Everything that it does not need starts after that. */
export const firstScreen = PromiseUtils.createDeferred()
