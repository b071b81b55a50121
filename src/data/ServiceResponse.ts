/** `ok` is false when nobody took the request, and when it was refused. */
export interface ServiceResponse<T = unknown> {
  ok: boolean
  status: number
  statusText: string
  data: T | null
}

export const createFakeAjaxResponse =
  () =>
  <T>(data: T): ServiceResponse<T> => ({ ok: true, status: 200, statusText: 'OK', data })
