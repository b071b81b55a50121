import type { TestActions } from './testActions'

type Payload<Action> = Action extends (backEnd: never, ...data: infer Data) => unknown ? Data : never
type Result<Action> = Action extends (...data: never[]) => infer Value ? Awaited<Value> : never

export interface TestServer {
  /**
   * Starts a back end without any data. From now on, this browser profile uses it. Returns its id, which is the value
   * of the cookie "sample-server".
   */
  startNewBackEnd: () => Promise<string>
  /** Calls a function of `testActions`. */
  call: <Name extends keyof TestActions>(
    name: Name,
    ...data: Payload<TestActions[Name]>
  ) => Promise<Result<TestActions[Name]>>
}

/**
 * Returns functions with which a test controls the sample server. In the browser, call this without parameters. In
 * Node.js, pass the server's origin, and the id of the back end that the browser profile uses.
 */
export function getTestServer(origin = '', backEndId?: string): TestServer {
  async function post(name: string, data: unknown): Promise<unknown> {
    const headers = backEndId === undefined ? undefined : { cookie: `sample-server=${backEndId}` }
    const response = await fetch(`${origin}/server/test/${name}`, {
      method: 'POST',
      headers,
      body: JSON.stringify(data),
    })
    const result: unknown = await response.json()
    if (!response.ok) throw new Error(JSON.stringify(result))
    return result
  }
  return {
    startNewBackEnd: () => post('startNewBackEnd', {}) as Promise<string>,
    call: (name, ...[data]) => post(name, data ?? {}) as ReturnType<TestServer['call']>,
  }
}
