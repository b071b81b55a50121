import { omit } from 'es-toolkit'
import type { HttpExchange } from '../http/HttpExchange'
import { parsePathSegments } from '../http/parsePathSegments'
import { sendResponse, sendJson, sendHtml } from '../http/sendResponse'
import { HttpError } from '../http/HttpError'
import { createToneAudio } from '../../library/createToneAudio'
import type { Services } from '../Services'
import { isRegisteredUserId } from '../sessions/findAccount'
import { renderSharedPage, withdrawnPage } from '../pages/renderSharedPage'
import { findSharedCompilation } from './sharedCompilations'

const LONGEST_SOUND = 3_600_000
const BEAT = 1000

/** The sound of a compilation is a tone for each second of its narration. */
export const getTonePath = (duration: number): string => `/server/audio/tones/${Math.round(duration)}.m4a`

function createTones(duration: number): Buffer {
  const length = Math.min(duration, LONGEST_SOUND)
  const beats = Array.from({ length: Math.ceil(length / BEAT) }, (_none, index) => index * BEAT)
  return createToneAudio(beats.map((start) => [start, Math.min(start + BEAT, length)]))
}

/** The record of a shared compilation, or a sound. */
export async function handleAudioRequest(
  { path, response }: HttpExchange,
  { state, documents }: Services,
): Promise<void> {
  const [folder, name = ''] = parsePathSegments(path)
  const [, duration] = /^(\d+)\.m4a$/.exec(name) ?? []
  if (folder === 'tones' && duration) {
    return sendResponse(response, 200, createTones(Number(duration)), { 'Content-Type': 'audio/wav' })
  }
  const shared = await findSharedCompilation(path, documents)
  if (!shared) throw new HttpError(400, 'This is no longer shared.')
  sendJson(response, isRegisteredUserId(state, shared.authorId) ? shared : omit(shared, ['authorId']))
}

/** What a shared link leads to, for everybody. */
export async function handleSharedPageRequest(
  { path, response }: HttpExchange,
  { documents }: Services,
): Promise<void> {
  const shared = await findSharedCompilation(path, documents)
  sendHtml(response, shared ? renderSharedPage(shared) : withdrawnPage)
}
