import type { Services } from '../Services'
import type { Account } from '../state/SampleState'

export interface RestRequest {
  /** The fields that the caller sent: in the body of POST and PUT, else in the query. */
  readonly data: Record<string, unknown>
  readonly query: Record<string, unknown>
  /** The body as it came: an uploaded file, or JSON text that holds no record. */
  readonly body: Buffer
  /** Of the body, with the boundary of a form. */
  readonly contentType: string
  readonly runId: string
  /** What the address holds in place of the star in the action's name. */
  readonly pathValue: string
  /** Where the client was opened, such as "http://localhost:4173". */
  readonly origin: string
  /** Where mails lead: the configured client, whatever a request says. */
  readonly clientAddress: string
  /** The network address of whoever asks. */
  readonly remoteAddress: string
  /** Whose session the run id names, if any. */
  readonly user?: Account
}

/** A request whose run id names a session. */
export interface UserRequest extends RestRequest {
  readonly user: Account
}

/** An action says who may call it. Guests have a session too. */
export type Action = {
  /** Of its body, where that may be larger than usual. */
  maxBytes?: number
} & (
  | { caller: 'anybody'; answer: (request: RestRequest, services: Services) => unknown }
  | {
      caller: 'session' | 'editor' | 'administrator'
      answer: (request: UserRequest, services: Services) => unknown
    }
)

export interface Controller {
  /** Below `/server/`, as in the client's table of controllers. */
  readonly path: string
  /** By method and name, such as "GET profile"; the name may be empty, or end in "/*" for any value. */
  readonly actions: Readonly<Record<string, Action>>
}

export const anybody = (answer: (request: RestRequest, services: Services) => unknown): Action => ({
  caller: 'anybody',
  answer,
})

export const session = (answer: (request: UserRequest, services: Services) => unknown): Action => ({
  caller: 'session',
  answer,
})

/** Administrators may do all that editors may. */
export const editor = (answer: (request: UserRequest, services: Services) => unknown): Action => ({
  caller: 'editor',
  answer,
})

export const administrator = (answer: (request: UserRequest, services: Services) => unknown): Action => ({
  caller: 'administrator',
  answer,
})

/** The client takes an error status for a lost connection, so a refusal is an answer like any other. */
export const refusal = (message: string): { message: string } => ({ message })
