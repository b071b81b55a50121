import { getLogger } from '@/core/logging/Logger'
import { buildPublicationLink, type PublicationLinkParts } from '@/core/utilities/buildPublicationLink'
import { convertBytesToProperSize } from '@/core/utilities/convertBytesToProperSize'
import { DateUtils } from '@/core/utilities/DateUtils'
import { randomCryptoString, shortUuid, uuid } from '@/core/utilities/identifiers'
import { parseRawIndex } from '@/core/utilities/parseRawIndex'
import { parseUrlQuery } from '@/core/utilities/parseUrlQuery'
import { pathJoin } from '@/core/utilities/pathJoin'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import {
  estimateHoursReadingTime,
  estimateMinutesReadingTime,
  estimateNotRoundedHoursReadingTime,
  estimateReadingTime,
} from '@/core/utilities/readingTime'
import { utf8ArrayToStr } from '@/core/utilities/utf8ArrayToStr'
import { getDirection, isRtl } from '@/core/utilities/writingDirection'

const logger = getLogger('Utils')

const DURATION_CHECKS = 20
const DURATION_PAUSE = 100

function readRootPixels(property: string): number {
  const text = getComputedStyle(document.documentElement).getPropertyValue(property)
  return parseInt(text.replace('px', ''), 10) || 0
}

/** Small helpers that many rooms share. */
export const Utils = {
  parseUrlQuery,
  removeHashIfNeeded: (path: string): string => path.replace(/^#/, ''),
  /** Makes a class name of any text. */
  encodeHex: (text: string): string =>
    Array.from({ length: text.length }, (_, at) => text.charCodeAt(at).toString(16)).join('-'),
  randomCryptoString,
  shortUuid,
  uuid,
  utf8ArrayToStr,
  parseRawIndex,

  /** Only the first and the last character before the "@" stay visible. */
  maskEmail(email: string): string {
    const at = email.lastIndexOf('@')
    return `${email.charAt(0)}..${email.charAt(at - 1)}${email.slice(at)}`
  },

  isRtl,
  getDirection,
  getPublicationLink: async (parts: PublicationLinkParts): Promise<string> => buildPublicationLink(parts),
  buildPublicationLink,

  /** As the clock shows it that many minutes after midnight. */
  getFormattedMinutes: (minutes: number, format = 'H:mm'): string =>
    DateUtils.getDuration({ minutes: Math.trunc(minutes) }).format(format),
  dateFormat: (date: Parameters<typeof DateUtils.get>[0], format = 'll'): string =>
    DateUtils.get(date).format(format),

  getSafeAreaInsetTop: (): number => readRootPixels('--sat'),
  getSafeAreaInsetBottom: (): number => readRootPixels('--sat-bottom'),
  pathJoin,
  estimateReadingTime,
  estimateMinutesReadingTime,
  estimateHoursReadingTime,
  estimateNotRoundedHoursReadingTime,

  /** In seconds; not a number when the audio has not told its duration in time. */
  async waitDuration(audio: { getDuration(): number }): Promise<number> {
    let duration = NaN
    for (let check = 0; check < DURATION_CHECKS && Number.isNaN(duration); check += 1) {
      await PromiseUtils.wait(DURATION_PAUSE)
      duration = audio.getDuration()
    }
    if (Number.isNaN(duration)) {
      logger.warn(`Can't get audio duration after ${DURATION_CHECKS} attempt by ${DURATION_PAUSE}ms ranges`)
    }
    return duration
  },

  convertBytesToProperSize,
}
