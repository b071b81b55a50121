import type { TestActions } from './testActions'

type Payload<Action> = Action extends (room: never, ...data: infer Data) => unknown ? Data : never
type Answer<Action> = Action extends (...data: never[]) => infer Result ? Awaited<Result> : never

export interface TestServer {
  /** A back-end of its own, without memory, for this browser profile from now on. Gives the value of its cookie. */
  freshServer: () => Promise<string>
  call: <Name extends keyof TestActions>(
    name: Name,
    ...data: Payload<TestActions[Name]>
  ) => Promise<Answer<TestActions[Name]>>
}

/**
 * The handle by which a test takes hold of the sample server. In a page it needs nothing;
 * in Node.js it takes the server's address and the cookie of the browser profile that it is meant for.
 */
export function testServer(origin = '', room?: string): TestServer {
  async function post(name: string, data: unknown): Promise<unknown> {
    const headers = room === undefined ? undefined : { cookie: `sample-server=${room}` }
    const answer = await fetch(`${origin}/server/test/${name}`, {
      method: 'POST',
      headers,
      body: JSON.stringify(data),
    })
    const result: unknown = await answer.json()
    if (!answer.ok) throw new Error(JSON.stringify(result))
    return result
  }
  return {
    freshServer: () => post('freshServer', {}) as Promise<string>,
    call: (name, ...[data]) => post(name, data ?? {}) as ReturnType<TestServer['call']>,
  }
}
