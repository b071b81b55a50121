/*
 * Takes a REST request from its URL to the response. The method and path select an action, the run
 * id in the query leads to an account, and the role of that account decides whether the action
 * runs or a refusal takes its place. Either result then passes through the same last steps, which
 * keep the state and send the reply.
 */
import deployment from '@/core/configuration/sampleDeployment.json'
import { controllers } from '../controllers/controllers'
import type { Exchange } from '../http/Exchange'
import { pathNames } from '../http/pathNames'
import { readBody } from '../http/readBody'
import { reply, replyJson } from '../http/reply'
import { RequestFailure } from '../http/RequestFailure'
import type { Services } from '../Services'
import { findAccount } from '../sessions/findAccount'
import type { Account } from '../state/SampleState'
import { type Action, refusal, type RestRequest } from './Controller'
import { bodyFields, queryFields, textOf } from './fields'
import { RestReply } from './RestReply'

const hasBody = (method: string): boolean => method === 'POST' || method === 'PUT'

interface FoundAction {
  action: Action
  pathValue: string
}

/**
 * For GET and rest/user/profile, the controller with the path rest/user leaves the name "GET
 * profile". The slashes added for the comparison stop rest/user from also matching
 * rest/userActivityReport.
 */
function findAction(method: string, path: string): FoundAction {
  const controller = controllers.find((candidate) => `${path}/`.startsWith(`${candidate.path}/`))
  const name = `${method} ${path.slice((controller?.path.length ?? 0) + 1)}`
  // Splits at the last slash: "GET generateAudio/x1" gives the start "GET generateAudio/" and the
  // value "x1".
  const [, start = '', value = ''] = /^(.*\/)(.+)$/.exec(name) ?? []
  const known = [
    { key: name, pathValue: '' },
    { key: `${start}*`, pathValue: value },
  ].find(({ key }) => controller && Object.hasOwn(controller.actions, key))
  const action = known && controller?.actions[known.key]
  if (!action) throw new RequestFailure(501, `This server does not support ${method} ${path}.`)
  return { action, pathValue: known.pathValue }
}

/** What counts is the role that the account has now, whatever a request says. */
const mayCall = (caller: Action['caller'], { adminRole, editorRole }: Account): boolean =>
  adminRole || (caller === 'editor' ? editorRole : caller !== 'administrator')

function findUser(runId: string, { state }: Services): Account | undefined {
  const session = state.sessions.find((candidate) => candidate.runId === runId)
  return session && findAccount(state, session.userId)
}

/**
 * Actions for anybody run before the user is looked at, so they work without a session. For the
 * others, a missing session is reported before a missing role.
 */
function answerTo(action: Action, request: RestRequest, services: Services): unknown {
  if (action.caller === 'anybody') return action.answer(request, services)
  const { user } = request
  if (!user) return refusal('This request needs a session.')
  if (!mayCall(action.caller, user)) return refusal(`Only ${action.caller}s can do this.`)
  return action.answer({ ...request, user }, services)
}

/** Answers a request to one of the controllers. */
export async function answerRest(exchange: Exchange, services: Services): Promise<void> {
  const { request, response, method } = exchange
  // Comes before the body is read, because the action sets the size limit, and an unknown action
  // fails without reading it.
  const { action, pathValue } = findAction(method, ['rest', ...pathNames(exchange.path)].join('/'))
  const query = queryFields(exchange.query)
  const body = hasBody(method) ? await readBody(request, action.maxBytes) : Buffer.alloc(0)
  const origin = `http://${request.headers.host}`
  const data = hasBody(method) ? bodyFields(body) : query
  // Who has gone meanwhile has no port any more, and gets no answer.
  const { localPort = 80 } = request.socket
  // The local port matters only if the configured URL is relative. An absolute one ignores the
  // base.
  const clientAddress = new URL(deployment.clientReaderUrl, `http://localhost:${localPort}`).href
  const runId = textOf(query.RunId)
  const contentType = request.headers['content-type'] ?? ''
  // Looked up after the body has arrived, so a session that ended during a long upload no longer
  // counts.
  const user = findUser(runId, services)
  const remoteAddress = request.socket.remoteAddress ?? ''
  const sent = {
    data,
    query,
    body,
    contentType,
    runId,
    pathValue,
    origin,
    clientAddress,
    remoteAddress,
    user,
  }
  const answer = await answerTo(action, sent, services)
  // Runs before the reply, so that a failure here cannot follow a response that already reports
  // success. If the action itself throws, neither this nor the reply is reached.
  services.keep()
  // An answer of null or undefined is sent as an empty object, while false, 0 and an empty string
  // are sent unchanged.
  if (answer instanceof RestReply) reply(response, answer.status, answer.body, answer.headers)
  else replyJson(response, answer ?? {})
}
