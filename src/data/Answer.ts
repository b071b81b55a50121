/** `ok` is false when nobody took the request, and when it was refused. */
export interface Answer<T = unknown> {
  ok: boolean
  status: number
  statusText: string
  data: T | null
}

export const createFakeAjaxResponse =
  () =>
  <T>(data: T): Answer<T> => ({ ok: true, status: 200, statusText: 'OK', data })
