import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'

/** What can be confirmed, by the type of the task. Each room adds its own, and registers what then happens. */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface ConfirmTasks {}

type TaskType = keyof ConfirmTasks
type TaskHandlers = { [Type in TaskType]?: (store: AppStore, data: ConfirmTasks[Type]) => Promise<void> }

/** What the confirmation popup asks about; without a type it only asks. */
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

/** Does what the user has just confirmed; nobody waits for it. */
export function runConfirmedTask(store: AppStore, { type, data }: ConfirmTask): void {
  const handle = handlers.get(type)
  if (handle) void handle(store, data as never)
  else logger.warn(`Unsupported confirmHandler task type: ${type}`)
}
