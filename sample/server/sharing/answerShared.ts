/*
 * Answers requests for shared compilations: audio paths yield either generated tones or the
 * compilation as JSON, and shared links yield a page. Both handlers look the compilation up by
 * path with findSharedAt, and a missing result becomes a 400 failure for JSON but the withdrawn
 * page for a link.
 */
import { omit } from 'es-toolkit'
import type { Exchange } from '../http/Exchange'
import { pathNames } from '../http/pathNames'
import { reply, replyJson, replyPage } from '../http/reply'
import { RequestFailure } from '../http/RequestFailure'
import { createToneAudio } from '../../library/createToneAudio'
import type { Services } from '../Services'
import { isPublicId } from '../sessions/findAccount'
import { sharedPage, withdrawnPage } from '../pages/sharedPage'
import { findSharedAt } from './sharedCompilations'

const LONGEST_SOUND = 3_600_000
const BEAT = 1000

/** The sound of a compilation is a tone for each second of its narration. */
export const soundAddress = (duration: number): string => `/server/audio/tones/${Math.round(duration)}.m4a`

function createTones(duration: number): Buffer {
  // The duration comes from the request path, so this cap bounds the work to 3600 tones.
  const length = Math.min(duration, LONGEST_SOUND)
  // For 2500 ms this gives starts 0, 1000 and 2000; the last tone is cut to end at 2500.
  const beats = Array.from({ length: Math.ceil(length / BEAT) }, (_none, index) => index * BEAT)
  return createToneAudio(beats.map((start) => [start, Math.min(start + BEAT, length)]))
}

/** The record of a shared compilation, or a sound. */
export async function answerAudio(
  { path, response }: Exchange,
  { state, documents }: Services,
): Promise<void> {
  const [folder, name = ''] = pathNames(path)
  // Without a match, duration stays undefined and the path is treated as a shared compilation.
  const [, duration] = /^(\d+)\.m4a$/.exec(name) ?? []
  if (folder === 'tones' && duration) {
    return reply(response, 200, createTones(Number(duration)), { 'Content-Type': 'audio/wav' })
  }
  const shared = await findSharedAt(path, documents)
  if (!shared) throw new RequestFailure(400, 'This is no longer shared.')
  // The author's id is sent only if isPublicId accepts it.
  replyJson(response, isPublicId(state, shared.authorId) ? shared : omit(shared, ['authorId']))
}

/** What a shared link leads to, for everybody. */
export async function answerShared({ path, response }: Exchange, { documents }: Services): Promise<void> {
  const shared = await findSharedAt(path, documents)
  replyPage(response, shared ? sharedPage(shared) : withdrawnPage)
}
