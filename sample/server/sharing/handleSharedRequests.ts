import { omit } from 'es-toolkit'
import type { HttpExchange } from '../http/HttpExchange'
import { parsePathSegments } from '../http/parsePathSegments'
import { sendHtml, sendJson, sendResponse } from '../http/sendResponse'
import { HttpError } from '../http/HttpError'
import { createToneAudio } from '../../library/createToneAudio'
import type { Services } from '../Services'
import { isRegisteredUserId } from '../sessions/findAccount'
import { renderSharedPage, withdrawnPage } from '../pages/renderSharedPage'
import { findSharedCopy } from './sharedCopies'

/** In ms, like all durations here. */
const MAX_DURATION = 3_600_000
const TONE_INTERVAL = 1000

/** Returns the path of an audio file with tones, which is used instead of the narration of a compilation. */
export const getTonePath = (duration: number): string => `/server/audio/tones/${Math.round(duration)}.m4a`

/** Creates audio with one tone per second. */
function createTones(duration: number): Buffer {
  const end = Math.min(duration, MAX_DURATION)
  const starts = Array.from(
    { length: Math.ceil(end / TONE_INTERVAL) },
    (_none, index) => index * TONE_INTERVAL,
  )
  return createToneAudio(starts.map((start) => [start, Math.min(start + TONE_INTERVAL, end)]))
}

/**
 * Handles the requests below `/server/audio/`: `tones/DURATION.m4a` is the audio of a compilation. Every other path
 * ends with the id of a shared compilation, which is sent as JSON: the client's configuration contains this path.
 */
export async function handleAudioRequest(
  { path, response }: HttpExchange,
  { state, documents }: Services,
): Promise<void> {
  const [folder, fileName = ''] = parsePathSegments(path)
  const [, duration] = /^(\d+)\.m4a$/.exec(fileName) ?? []
  if (folder === 'tones' && duration) {
    // The client always saves this audio as "audio.m4a", but the tones are WAV data.
    return sendResponse(response, 200, createTones(Number(duration)), { 'Content-Type': 'audio/wav' })
  }
  const shared = await findSharedCopy(path, documents)
  if (!shared) throw new HttpError(400, 'This compilation is no longer shared.')
  // The id of a guest must stay secret, because it is enough to open the guest's session.
  sendJson(response, isRegisteredUserId(state, shared.authorId) ? shared : omit(shared, ['authorId']))
}

/** Sends the page that a shared link opens. */
export async function handleSharedPageRequest(
  { path, response }: HttpExchange,
  { documents }: Services,
): Promise<void> {
  const shared = await findSharedCopy(path, documents)
  sendHtml(response, shared ? renderSharedPage(shared) : withdrawnPage)
}
