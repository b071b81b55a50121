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

/** A collection of general functions. New functions do not belong here, but into files of their own. */
export const Utils = {
  // These functions have their own files, from which new code should import them.
  buildPublicationLink,
  convertBytesToProperSize,
  estimateHoursReadingTime,
  estimateMinutesReadingTime,
  estimateNotRoundedHoursReadingTime,
  estimateReadingTime,
  getDirection,
  isRtl,
  parseRawIndex,
  parseUrlQuery,
  pathJoin,
  randomCryptoString,
  shortUuid,
  utf8ArrayToStr,
  uuid,
  /** Like `buildPublicationLink`, but returns a promise. */
  getPublicationLink: async (parts: PublicationLinkParts): Promise<string> => buildPublicationLink(parts),

  /** Removes "#" from the beginning of a path. */
  removeHashIfNeeded: (path: string): string => path.replace(/^#/, ''),

  /**
   * Returns the character codes of a text as hexadecimal numbers, for example "41-62" for "Ab". They can be used in the
   * name of a CSS class, whatever the text contains.
   */
  encodeHex: (text: string): string =>
    Array.from({ length: text.length }, (_, index) => text.charCodeAt(index).toString(16)).join('-'),

  /** Hides the part before the "@", except for its first and last character. */
  maskEmail(email: string): string {
    const atSign = email.lastIndexOf('@')
    return `${email.charAt(0)}..${email.charAt(atSign - 1)}${email.slice(atSign)}`
  },

  /** Formats a time of day. It is given as the minutes since midnight: 90 becomes "1:30". */
  getFormattedMinutes: (minutes: number, format = 'H:mm'): string =>
    DateUtils.getDuration({ minutes: Math.trunc(minutes) }).format(format),
  dateFormat: (date: Parameters<typeof DateUtils.get>[0], format = 'll'): string =>
    DateUtils.get(date).format(format),

  // The space at the edge of the screen that the status bar or a notch covers, in px
  getSafeAreaInsetTop: (): number => getCssVariableInPixels('--sat'),
  getSafeAreaInsetBottom: (): number => getCssVariableInPixels('--sat-bottom'),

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
}
