import type { OutgoingHttpHeaders, ServerResponse } from 'node:http'

export function sendResponse(
  response: ServerResponse,
  status: number,
  body: string | Buffer,
  headers: OutgoingHttpHeaders,
): void {
  response.writeHead(status, { 'Content-Length': Buffer.byteLength(body), ...headers })
  response.end(body)
}

export function sendJson(response: ServerResponse, value: unknown, status = 200): void {
  sendResponse(response, status, JSON.stringify(value ?? null), {
    'Content-Type': 'application/json; charset=utf-8',
    'Cache-Control': 'no-store',
  })
}

export const sendHtml = (response: ServerResponse, markup: string): void =>
  sendResponse(response, 200, markup, { 'Content-Type': 'text/html; charset=utf-8' })
