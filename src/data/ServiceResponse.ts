/** The response of `RequestService`. `ok` is false if the request was refused or is not supported. */
export interface ServiceResponse<T = unknown> {
  ok: boolean
  status: number
  statusText: string
  data: T | null
}

/** Returns a function that puts data into a successful response. `agentService` offers it in this form. */
export const createFakeAjaxResponse =
  () =>
  <T>(data: T): ServiceResponse<T> => ({ ok: true, status: 200, statusText: 'OK', data })
