import type { Services } from '../Services'
import type { Account } from '../state/SampleState'

/** A request below `/server/rest/`, as its controller receives it. */
export interface RestRequest {
  /** The fields that the client has sent: in the body of POST and PUT, otherwise in the query. */
  readonly data: Record<string, unknown>
  readonly query: Record<string, unknown>
  /** The body as it was sent, for uploaded files and for JSON that is not an object. */
  readonly body: Buffer
  /** The Content-Type of the body. For a form, it contains the boundary between the fields. */
  readonly contentType: string
  readonly runId: string
  /** The last segment of the URL if the name of the action ends in "/*", otherwise an empty string. */
  readonly pathParameter: string
  /** The origin that the client has used for this request, such as "http://localhost:4173". */
  readonly origin: string
  /** The URL of the application for links in emails. It is configured, because the client could send any other. */
  readonly clientUrl: string
  /** The IP address of the client. */
  readonly remoteAddress: string
  /** The user or guest whose session has this run id. */
  readonly user?: Account
}

/** A request with a valid run id. */
export interface UserRequest extends RestRequest {
  readonly user: Account
}

/** Returns the value to send as JSON, or a `NonJsonResponse`. */
type Handler<Request> = (request: Request, services: Services) => unknown

export type Action = {
  /** The limit for the body, if it may be larger than usual. */
  maxBytes?: number
} & (
  | { access: 'anyone'; handle: Handler<RestRequest> }
  | { access: 'session' | 'editor' | 'administrator'; handle: Handler<UserRequest> }
)

export interface Controller {
  /** The path below `/server/`. The client has the same paths in its list of controllers. */
  readonly path: string
  /**
   * The keys consist of the HTTP method and the rest of the path, such as "GET profile". The rest can be empty. If it
   * ends in "/*", the action handles every value of the last segment.
   */
  readonly actions: Readonly<Record<string, Action>>
}

export const allowAnyone = (handle: Handler<RestRequest>): Action => ({ access: 'anyone', handle })

/** Guests have a session, too. */
export const requireSession = (handle: Handler<UserRequest>): Action => ({ access: 'session', handle })

/** Administrators may do everything that editors may do. */
export const requireEditor = (handle: Handler<UserRequest>): Action => ({ access: 'editor', handle })

export const requireAdministrator = (handle: Handler<UserRequest>): Action => ({
  access: 'administrator',
  handle,
})

/**
 * Creates the response to a request that the server does not carry out. It is sent with status 200, because the client
 * checks the connection after most error statuses, and repeats the request later.
 */
export const createRefusal = (message: string): { message: string } => ({ message })
