import { watch } from 'vue'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import type { AppStore as EarlyStore } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'

/**
 * The tasks that `ConfirmPopup` can start, with the type of their data. Other folders add their own tasks, and register
 * a function for each with `registerConfirmHandlers`.
 */
export interface ConfirmTasks {
  /** Tells `askToConfirm` that the user has confirmed. */
  answer: (isConfirmed: true) => void
}

type TaskType = keyof ConfirmTasks
type TaskHandlers = { [Type in TaskType]?: (store: AppStore, data: ConfirmTasks[Type]) => Promise<void> }

/** The task that starts when the user confirms. Without a type, none starts. */
export type ConfirmTask =
  | { [Type in TaskType]: { type: Type; data: ConfirmTasks[Type] } }[TaskType]
  | { type?: undefined; data?: undefined }

export type ConfirmContext = {
  contentImage?: string
  title?: string
  message?: string
  primaryLabel?: string
} & ConfirmTask

declare module '@/controls/popups/PopupContexts' {
  interface PopupContexts {
    ConfirmPopup: ConfirmContext
  }
}

const logger = getLogger('appPopupMixin')
const handlers = new Map<string | undefined, (store: AppStore, data: never) => Promise<void>>()

export function registerConfirmHandlers(tasks: TaskHandlers): void {
  Object.entries(tasks).forEach(([type, handle]) => handlers.set(type, handle))
}

/** Starts the task that the user has confirmed, without waiting for its end. */
export function runConfirmedTask(store: AppStore, { type, data }: ConfirmTask): void {
  const handle = handlers.get(type)
  if (handle) void handle(store, data as never)
  else logger.warn(`Unsupported confirmHandler task type: ${type}`)
}

registerConfirmHandlers({ answer: async (_store, resolve) => resolve(true) })

/** Asks the user whether to continue. Returns false if they cancel, or if another question is already open. */
export async function askToConfirm({ getters, dispatch }: EarlyStore): Promise<boolean> {
  const name = PopupNames.CONFIRM_POPUP
  const isQuestionOpen = (): boolean => getters['ManagePopupStore/isPopupOpened'](name)
  if (isQuestionOpen()) return false
  const answer = PromiseUtils.createDeferred<boolean>()
  await dispatch('ManagePopupStore/openPopup', {
    name,
    popupContext: { type: 'answer', data: answer.resolve },
  })
  // The popup also closes after the user has confirmed. This has no effect then, because the first answer counts.
  watch(isQuestionOpen, () => answer.resolve(false), { once: true })
  return answer.promise
}
