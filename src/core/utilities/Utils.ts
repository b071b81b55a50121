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

const MAX_DURATION_CHECKS = 20
const DURATION_CHECK_INTERVAL_MS = 100

/** Returns the value of a CSS variable of the page, or 0 if it is not set. */
function getCssVariableInPixels(property: string): number {
  const text = getComputedStyle(document.documentElement).getPropertyValue(property)
  return parseInt(text.replace('px', ''), 10) || 0
}

/** General functions. New ones have their own files. */
export const Utils = {
  parseUrlQuery,
  removeHashIfNeeded: (path: string): string => path.replace(/^#/, ''),
  /** Converts any text to a valid CSS class name. */
  encodeHex: (text: string): string =>
    Array.from({ length: text.length }, (_, index) => text.charCodeAt(index).toString(16)).join('-'),
  randomCryptoString,
  shortUuid,
  uuid,
  utf8ArrayToStr,
  parseRawIndex,

  /** Hides the part before the "@", except for its first and last character. */
  maskEmail(email: string): string {
    const atSign = email.lastIndexOf('@')
    return `${email.charAt(0)}..${email.charAt(atSign - 1)}${email.slice(atSign)}`
  },

  isRtl,
  getDirection,
  getPublicationLink: async (parts: PublicationLinkParts): Promise<string> => buildPublicationLink(parts),
  buildPublicationLink,

  /** Returns the time of day that is `minutes` after midnight. */
  getFormattedMinutes: (minutes: number, format = 'H:mm'): string =>
    DateUtils.getDuration({ minutes: Math.trunc(minutes) }).format(format),
  dateFormat: (date: Parameters<typeof DateUtils.get>[0], format = 'll'): string =>
    DateUtils.get(date).format(format),

  getSafeAreaInsetTop: (): number => getCssVariableInPixels('--sat'),
  getSafeAreaInsetBottom: (): number => getCssVariableInPixels('--sat-bottom'),
  pathJoin,
  estimateReadingTime,
  estimateMinutesReadingTime,
  estimateHoursReadingTime,
  estimateNotRoundedHoursReadingTime,

  /** Returns the duration of an audio file in seconds, or NaN if it is still unknown after two seconds. */
  async waitDuration(audio: { getDuration(): number }): Promise<number> {
    let duration = NaN
    for (let check = 0; check < MAX_DURATION_CHECKS && Number.isNaN(duration); check += 1) {
      await PromiseUtils.wait(DURATION_CHECK_INTERVAL_MS)
      duration = audio.getDuration()
    }
    if (Number.isNaN(duration)) {
      logger.warn(
        `Can't get audio duration after ${MAX_DURATION_CHECKS} attempt by ${DURATION_CHECK_INTERVAL_MS}ms ranges`,
      )
    }
    return duration
  },

  convertBytesToProperSize,
}
