import type { IncomingMessage, ServerResponse } from 'node:http'
import { join } from 'node:path'
import { createDocumentServer } from './documents/createDocumentServer'
import { handleRangeRequest, handleFileRequest } from './files/handleFileRequest'
import { handleCompilationCoverRequest } from './files/handleCompilationCoverRequest'
import { createImageHandler } from './files/createImageHandler'
import { openPublications } from './files/Publications'
import { openUploads } from './files/Uploads'
import type { HttpExchange } from './http/HttpExchange'
import { parsePathSegments } from './http/parsePathSegments'
import { sendResponse, sendJson, sendHtml } from './http/sendResponse'
import { HttpError } from './http/HttpError'
import { handleLinkRequest } from './links/handleLinkRequest'
import { installers } from './pages/installers'
import { isBuiltFile } from './pages/isBuiltFile'
import { hasBrotliFile } from './pages/hasBrotliFile'
import { isPageUrl } from './pages/isPageUrl'
import { findTextPage, renderOutsidePage } from './pages/textPages'
import { findFont, sendCompressedFont, fontCacheControl } from './pages/fonts'
import { handleRestRequest } from './rest/handleRestRequest'
import { createTextIndexes } from './search/createTextIndexes'
import type { Services } from './Services'
import { createPasswordCheck } from './sessions/createPasswordCheck'
import { handleAudioRequest, handleSharedPageRequest } from './sharing/handleSharedRequests'
import { loadState } from './state/loadState'

export interface BackEndOptions {
  publicationsFolder: string
  /** Where accounts, documents and uploaded files are kept; without it they live in memory. */
  stateFolder?: string
  /** The folders whose files the page server gives out. */
  pageFolders?: string[]
}

export interface BackEnd {
  services: Services
  /** Leaves to `next` what is not meant for the back-end. */
  handle: (request: IncomingMessage, response: ServerResponse, next: () => void) => void
  close: () => Promise<void>
}

type Answer = (exchange: HttpExchange, services: Services) => void | Promise<void>

const answers: Record<string, Answer> = {
  healthcheck: ({ response }) => sendJson(response, { status: 'OK' }),
  'artifacts.json': ({ response }) => sendJson(response, installers),
  rest: handleRestRequest,
  outside: ({ response, path }) =>
    sendHtml(response, renderOutsidePage(parsePathSegments(path)[0] ?? 'outside')),
  link: handleLinkRequest,
  files: handleFileRequest,
  chunked: handleRangeRequest,
  'author-images': createImageHandler('authors'),
  'genre-images': createImageHandler('genres'),
  'compilation-covers': handleCompilationCoverRequest,
  audio: handleAudioRequest,
  shared: handleSharedPageRequest,
  db: (exchange, { documents }) => documents.handleRequest(exchange),
}

// Texts of the client reach the terminal, where control characters give orders.
const print = (text: string): void => console.log(`[sample server] ${text.replace(/\p{Cc}+/gu, ' ')}`)

/** Only a text that was written for whoever asks reaches him; others may tell of the machine. */
function fail({ response, method }: HttpExchange, address: string, error: unknown): void {
  const isWritten = error instanceof HttpError
  const { status, message } = isWritten ? error : new HttpError(400, 'Something went wrong.')
  if (!isWritten || status !== 400) print(`${status} ${method} ${address}: ${String(error)}`)
  if (response.headersSent) response.destroy()
  else sendJson(response, { message }, status)
}

/** Everything below `/server/`, and the redirect of shared page addresses. */
export async function createBackEnd(options: BackEndOptions): Promise<BackEnd> {
  const { publicationsFolder, stateFolder, pageFolders = [] } = options
  const { state, saveState } = loadState(stateFolder)
  const publications = openPublications(publicationsFolder)
  const services: Services = {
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

  async function answer(exchange: HttpExchange, place: string): Promise<void> {
    const [, name = '', path = ''] = /^\/*([^/]*)(.*)$/s.exec(place) ?? []
    parsePathSegments(name)
    const find = Object.hasOwn(answers, name) ? answers[name] : undefined
    if (!find) throw new HttpError(501, `There is nothing at ${place}.`)
    await find({ ...exchange, path }, services)
  }

  return {
    services,
    handle(request, response, next) {
      const { method = 'GET', url = '/' } = request
      const [address = '/', search = ''] = url.split(/\?(.*)/s)
      const [, place] = /^\/+server(\/.*)?$/s.exec(address) ?? []
      const textPage = findTextPage(address)
      const typeface = findFont(address, pageFolders)
      const encodings = String(request.headers['accept-encoding'])
      const isPacked = hasBrotliFile(address, pageFolders)
      const takesPacked = isPacked && /\bbr\b/.test(encodings)
      if (isPacked) response.appendHeader('Vary', 'Accept-Encoding')
      if (place !== undefined) {
        const exchange = { request, response, method, path: place, query: new URLSearchParams(search) }
        answer(exchange, place).catch((error: unknown) => fail(exchange, address, error))
      } else if (textPage) {
        sendHtml(response, textPage)
      } else if (typeface && !takesPacked && /\bgzip\b/.test(encodings)) {
        sendCompressedFont(response, typeface).catch(() => next())
      } else if (method === 'GET' && isPageUrl(address, pageFolders)) {
        // The router knows its addresses with the slash alone.
        const page = address.replace(/\/*$/, '/')
        sendResponse(response, 302, '', { Location: `/#${page}${search && `?${search}`}` })
      } else {
        if (isBuiltFile(address, pageFolders)) {
          response.setHeader('Cache-Control', 'max-age=31536000, immutable')
        }
        if (takesPacked) {
          if (typeface) response.setHeader('Cache-Control', fontCacheControl)
          // The page server tells type and encoding by the name.
          request.url = `${address}.br${search && `?${search}`}`
        }
        next()
      }
    },
    close: () => services.documents.close(),
  }
}
