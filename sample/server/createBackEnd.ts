import type { IncomingMessage, ServerResponse } from 'node:http'
import { join } from 'node:path'
import { createDocumentServer } from './documents/createDocumentServer'
import { createImageHandler } from './files/createImageHandler'
import { handleCompilationCoverRequest } from './files/handleCompilationCoverRequest'
import { handleFileRequest, handleRangeRequest } from './files/handleFileRequest'
import { openPublications } from './files/Publications'
import { openUploads } from './files/Uploads'
import { HttpError } from './http/HttpError'
import type { HttpExchange } from './http/HttpExchange'
import { parsePathSegments } from './http/parsePathSegments'
import { sendHtml, sendJson, sendResponse } from './http/sendResponse'
import { handleLinkRequest } from './links/handleLinkRequest'
import { handlePageFile } from './pages/handlePageFile'
import { installers } from './pages/installers'
import { isPageUrl } from './pages/isPageUrl'
import { findTextPage, renderSitePlaceholder } from './pages/textPages'
import { handleRestRequest } from './rest/handleRestRequest'
import { createTextIndexes } from './search/createTextIndexes'
import type { Services } from './Services'
import { createPasswordCheck } from './sessions/createPasswordCheck'
import { handleAudioRequest, handleSharedPageRequest } from './sharing/handleSharedRequests'
import { loadState } from './state/loadState'

export interface BackEndOptions {
  publicationsFolder: string
  /** The folder for accounts, documents and uploaded files. Without it, they are stored in memory. */
  stateFolder?: string
  /** The folders with the files of the application, which Vite serves. */
  pageFolders?: string[]
}

export interface BackEnd {
  services: Services
  /** Answers the requests for the back end, and passes all others to `next`. */
  handleRequest: (request: IncomingMessage, response: ServerResponse, next: () => void) => void
  close: () => Promise<void>
}

type Handler = (exchange: HttpExchange, services: Services) => void | Promise<void>

/** The request handlers, by the first part of the path below `/server/`. */
const handlers: Record<string, Handler> = {
  healthcheck: ({ response }) => sendJson(response, { status: 'OK' }),
  'artifacts.json': ({ response }) => sendJson(response, installers),
  rest: handleRestRequest,
  // Placeholders for the other sites of a real deployment, such as its blog.
  outside: ({ response, path }) =>
    sendHtml(response, renderSitePlaceholder(parsePathSegments(path)[0] ?? 'outside')),
  link: handleLinkRequest,
  files: handleFileRequest,
  chunked: handleRangeRequest,
  'author-images': createImageHandler('authors'),
  'genre-images': createImageHandler('genres'),
  'compilation-covers': handleCompilationCoverRequest,
  // The audio of compilations, and the data of shared ones.
  audio: handleAudioRequest,
  shared: handleSharedPageRequest,
  db: (exchange, { documents }) => documents.handleRequest(exchange),
}

/**
 * Prints a line in the terminal. Control characters are removed: the text can come from a client, and a terminal would
 * interpret them as commands.
 */
const print = (text: string): void => console.log(`[sample server] ${text.replace(/\p{Cc}+/gu, ' ')}`)

/**
 * Sends the message of an `HttpError`. The messages of other errors are only printed, because they can contain details
 * of this machine, such as paths. These errors get the status 400, because after 500, the client would check
 * the connection and repeat the request later.
 */
function sendError({ response, method }: HttpExchange, path: string, error: unknown): void {
  const { status, message } = error instanceof HttpError ? error : new HttpError(400, 'Something went wrong.')
  const isInvalidRequest = error instanceof HttpError && status === 400
  if (!isInvalidRequest) print(`${status} ${method} ${path}: ${String(error)}`)
  if (response.headersSent) response.destroy()
  else sendJson(response, { message }, status)
}

async function handleServerRequest(exchange: HttpExchange, services: Services): Promise<void> {
  const [, name = '', path = ''] = /^\/*([^/]*)(.*)$/s.exec(exchange.path) ?? []
  // Throws an error if the name contains characters that are not allowed.
  parsePathSegments(name)
  const handler = Object.hasOwn(handlers, name) ? handlers[name] : undefined
  if (!handler) throw new HttpError(501, `This server does not support ${exchange.path}.`)
  await handler({ ...exchange, path }, services)
}

async function createServices({ publicationsFolder, stateFolder }: BackEndOptions): Promise<Services> {
  const { state, saveState } = loadState(stateFolder)
  const publications = openPublications(publicationsFolder)
  return {
    state,
    documents: await createDocumentServer(state, stateFolder && join(stateFolder, 'documents')),
    publications,
    textIndexes: createTextIndexes(publications),
    uploads: openUploads(stateFolder && join(stateFolder, 'uploads')),
    notesForAllUsers: new Map(),
    checkPassword: createPasswordCheck(),
    sentEmails: [],
    saveState,
    print,
  }
}

/** Creates the back end. It answers everything below `/server/`, and redirects the URLs of pages that users share. */
export async function createBackEnd(options: BackEndOptions): Promise<BackEnd> {
  const { pageFolders = [] } = options
  const services = await createServices(options)
  return {
    services,
    handleRequest(request, response, next) {
      const { method = 'GET', url = '/' } = request
      const [path = '/', search = ''] = url.split(/\?(.*)/s)
      const queryString = search && `?${search}`
      const exchange = { request, response, method, path, query: new URLSearchParams(search) }
      const [, serverPath] = /^\/+server(\/.*)$/s.exec(path) ?? []
      const textPage = findTextPage(path)
      if (serverPath) {
        handleServerRequest({ ...exchange, path: serverPath }, services).catch((error: unknown) =>
          sendError(exchange, path, error),
        )
      } else if (textPage) {
        sendHtml(response, textPage)
      } else if (method === 'GET' && isPageUrl(path, pageFolders)) {
        // The routes of the application end with a slash.
        const route = path.replace(/\/*$/, '/')
        sendResponse(response, 302, '', { Location: `/#${route}${queryString}` })
      } else {
        handlePageFile(exchange, queryString, pageFolders, next)
      }
    },
    close: () => services.documents.close(),
  }
}
