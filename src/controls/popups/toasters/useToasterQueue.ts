import { isEqual } from 'es-toolkit'
import { computed, shallowRef, type ComputedRef } from 'vue'
import { isPopupRegistered, type ToasterName } from '@/controls/popups/popupRegistry'

interface ToasterRequest {
  id: number
  name: ToasterName
  context: object
}

export interface ToasterQueue {
  shown: ComputedRef<ToasterRequest | undefined>
  add(name: ToasterName, context: object): void
  /** Removes all matching toasters, both the visible one and those that are waiting. */
  remove(matches: (request: ToasterRequest) => boolean): void
  /** Call this when the visible toaster has closed. The next one then appears. */
  removeShown(): void
}

const hasFlag = (context: object, field: string): boolean =>
  (context as Record<string, unknown>)[field] === true

/** Whether the toaster stays until it is closed. */
export const isPersistent = ({ name, context }: ToasterRequest): boolean =>
  name === 'ReturnToCourseToaster' || hasFlag(context, 'persistent')

/**
 * Shows one toaster at a time, each for its full duration. Persistent toasters can stay for hours, so they wait while
 * there are others, and appear again after them. `ReturnToCourseToaster` comes last.
 */
export function useToasterQueue(): ToasterQueue {
  const requests = shallowRef<ToasterRequest[]>([])
  const shown = computed(() => requests.value[0])

  let count = 0

  function add(name: ToasterName, context: object): void {
    const isQueued = requests.value.some((other) => other.name === name && isEqual(other.context, context))
    if (isQueued || !isPopupRegistered(name)) return
    const request = { id: count++, name, context }
    const comesAfter = (other: ToasterRequest): boolean =>
      other.name === 'ReturnToCourseToaster' || (name !== 'ReturnToCourseToaster' && isPersistent(other))
    const index = requests.value.findIndex(comesAfter)
    requests.value = requests.value.toSpliced(index < 0 ? requests.value.length : index, 0, request)
  }

  function remove(matches: (request: ToasterRequest) => boolean): void {
    requests.value = requests.value.filter((request) => !matches(request))
  }

  return { shown, add, remove, removeShown: () => remove((request) => request === shown.value) }
}
