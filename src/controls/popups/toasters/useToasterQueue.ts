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
  /** Takes away the toasters, on the screen or waiting, for which the test holds. */
  remove(isMeant: (request: ToasterRequest) => boolean): void
  /** The one on the screen has gone. */
  removeShown(): void
}

const isTrue = (context: object, field: string): boolean =>
  (context as Record<string, unknown>)[field] === true

/** Whether it stays on the screen until somebody closes it. */
export const isPersistent = ({ name, context }: ToasterRequest): boolean =>
  name === 'ReturnToCourseToaster' || isTrue(context, 'persistent')

/**
 * One message at a time, each for as long as it wants. One that may stay for hours lets the others pass, and comes
 * back after them; last of all the way back to a course.
 */
export function useToasterQueue(): ToasterQueue {
  const requests = shallowRef<ToasterRequest[]>([])
  const shown = computed(() => requests.value[0])

  let count = 0

  function add(name: ToasterName, context: object): void {
    const isThere = requests.value.some((other) => other.name === name && isEqual(other.context, context))
    if (isThere || !isPopupRegistered(name)) return
    const request = { id: count++, name, context }
    const letsPass = (other: ToasterRequest): boolean =>
      other.name === 'ReturnToCourseToaster' || (name !== 'ReturnToCourseToaster' && isPersistent(other))
    const place = requests.value.findIndex(letsPass)
    requests.value = requests.value.toSpliced(place < 0 ? requests.value.length : place, 0, request)
  }

  function remove(isMeant: (request: ToasterRequest) => boolean): void {
    requests.value = requests.value.filter((request) => !isMeant(request))
  }

  return { shown, add, remove, removeShown: () => remove((request) => request === shown.value) }
}
