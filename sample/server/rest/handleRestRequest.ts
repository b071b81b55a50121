import deployment from '@/core/configuration/sampleDeployment.json'
import { controllers } from '../controllers/controllers'
import type { HttpExchange } from '../http/HttpExchange'
import { parsePathSegments } from '../http/parsePathSegments'
import { readBody } from '../http/readBody'
import { sendResponse, sendJson } from '../http/sendResponse'
import { HttpError } from '../http/HttpError'
import type { Services } from '../Services'
import { findAccount } from '../sessions/findAccount'
import type { Account } from '../state/SampleState'
import { type Action, createRefusal, type RestRequest } from './Controller'
import { parseBodyFields, parseQueryFields, asText } from './fields'
import { NonJsonResponse } from './NonJsonResponse'

const hasBody = (method: string): boolean => method === 'POST' || method === 'PUT'

interface FoundAction {
  action: Action
  pathParameter: string
}

/** Finds the action for a request, such as "GET" and "rest/user/profile". Throws if there is none. */
function findAction(method: string, path: string): FoundAction {
  const controller = controllers.find((candidate) => `${path}/`.startsWith(`${candidate.path}/`))
  const findByKey = (key: string): Action | undefined =>
    controller && Object.hasOwn(controller.actions, key) ? controller.actions[key] : undefined

  const key = `${method} ${path.slice((controller?.path.length ?? 0) + 1)}`
  const action = findByKey(key)
  if (action) return { action, pathParameter: '' }
  // For an action such as "GET generateAudio/*", the last segment of the path is a parameter.
  const [, start = '', lastSegment = ''] = /^(.*\/)(.+)$/.exec(key) ?? []
  const actionWithParameter = findByKey(`${start}*`)
  if (actionWithParameter) return { action: actionWithParameter, pathParameter: lastSegment }
  throw new HttpError(501, `This server does not support ${method} ${path}.`)
}

/** Checks the roles that are stored with the account, not those that a request contains. */
const hasAccess = (
  { adminRole, editorRole }: Account,
  access: 'session' | 'editor' | 'administrator',
): boolean => access === 'session' || adminRole || (access === 'editor' && editorRole)

function findUser(runId: string, { state }: Services): Account | undefined {
  const session = state.sessions.find((candidate) => candidate.runId === runId)
  return session && findAccount(state, session.userId)
}

function runAction(action: Action, request: RestRequest, services: Services): unknown {
  if (action.access === 'anyone') return action.handle(request, services)
  const { user } = request
  if (!user) return createRefusal('Your session is missing or has expired.')
  if (!hasAccess(user, action.access)) return createRefusal(`Only ${action.access}s can do this.`)
  return action.handle({ ...request, user }, services)
}

/** Passes a request below `/server/rest/` to its controller, and sends the result. */
export async function handleRestRequest(exchange: HttpExchange, services: Services): Promise<void> {
  const { request, response, method } = exchange
  const path = ['rest', ...parsePathSegments(exchange.path)].join('/')
  const { action, pathParameter } = findAction(method, path)
  const query = parseQueryFields(exchange.query)
  const body = hasBody(method) ? await readBody(request, action.maxBytes) : Buffer.alloc(0)
  // The port is undefined if the client has closed the connection. It then gets no response anyway.
  const { localPort = 80, remoteAddress = '' } = request.socket
  const runId = asText(query.RunId)
  const restRequest: RestRequest = {
    data: hasBody(method) ? parseBodyFields(body) : query,
    query,
    body,
    contentType: request.headers['content-type'] ?? '',
    runId,
    pathParameter,
    origin: `http://${request.headers.host}`,
    clientUrl: new URL(deployment.clientReaderUrl, `http://localhost:${localPort}`).href,
    remoteAddress,
    user: findUser(runId, services),
  }
  const result = await runAction(action, restRequest, services)
  // Saves changes before the response reports them as saved. If that fails, the client receives an error.
  services.saveState()
  if (result instanceof NonJsonResponse) sendResponse(response, result.status, result.body, result.headers)
  else sendJson(response, result ?? {})
}
