import { onScopeDispose, type Ref, watch } from 'vue'
import { useAppStore } from '@/core/readerStore'
import { trackRequests } from '@/core/utilities/trackRequests'
import type { AudioLink } from '@/reader/narration/AudioLink'
import { awaitSpeechEnd } from '@/reader/narration/awaitSpeechEnd'
import { followSound } from '@/reader/narration/followSound'
import { getTime, seek, type Sound } from '@/reader/narration/Sound'
import { useAudioLinks } from '@/reader/narration/useAudioLinks'

/** A stretch of one paragraph, in ms of its sound. */
export interface Passage {
  paraId: string
  start: number
  /** The narration stops here; without it, it goes on to the next paragraph. */
  end?: number | null
}

interface Voice {
  links: Ref<AudioLink[]>
  prepare: (paraId: string | null) => Promise<void>
  load: (paraId: string) => Promise<AudioLink>
  releaseAll: () => void
  /** Ends what is heard or about to be; gives the question whether this is still the newest request. */
  silence: () => () => boolean
  /** Ends at the passage's last word; the sound itself runs on until it is silenced. */
  speak: (passage: Passage, isNewest: () => boolean) => Promise<'heard' | 'refused' | 'outdated'>
  /** Puts a sound that is here already to the place from which it will be spoken next. */
  cue: (paraId: string, start: number, isNewest: () => boolean) => Promise<void>
  getSpokenParagraph: () => string | undefined
  isInBackground: () => boolean
  /** Frames and exact timers rest in the background: there the element itself tells where it is. */
  onTimeUpdate: (link: AudioLink) => void
  onFileEnd: (link: AudioLink) => void
  /** A call, another player or a pulled plug takes the sound away; some systems give it back. */
  onStop: (link: AudioLink) => void
  onStart: (link: AudioLink) => void
}

/** The one voice of the narration: it speaks a passage and writes into the store how far it is. */
export function useVoice(
  getPublicationId: () => string,
  findSound: (link: AudioLink) => Sound | undefined,
  onEnd: (passage: Passage) => void,
): Voice {
  const store = useAppStore()
  const { getters } = store
  const { links, prepare, load, releaseAll } = useAudioLinks(getPublicationId)

  let spoken: (Passage & { sound: Sound }) | undefined
  let stopFollowing = () => {}
  let stopAwaiting = () => {}
  const beginRequest = trackRequests()

  function silence(): () => boolean {
    stopFollowing()
    stopAwaiting()
    spoken?.sound.pause()
    spoken = undefined
    return beginRequest()
  }

  function follow(sound: Sound, start: number): void {
    stopFollowing()
    stopFollowing = followSound({
      start,
      isDoubtful: getters['ContextStore/isIos'],
      getTime: () => getTime(sound),
      onTime: (time) => store.commit('PlaybackStore/setCurrentTime', time),
    })
  }

  async function speak(passage: Passage, isNewest: () => boolean): Promise<'heard' | 'refused' | 'outdated'> {
    const { paraId } = passage
    const link = await load(paraId)
    const sound = findSound(link)
    // What goes wrong here is told by `checkErrors`.
    await sound?.prepare().catch(() => undefined)
    if (!isNewest() || !sound) return 'outdated'
    if (sound.checkErrors()) {
      // The next press reads the sound anew.
      link.resetToEmpty()
      if (isNewest()) throw new Error(`The sound of ${paraId} cannot be played`)
      return 'outdated'
    }
    const start = await seek(sound, passage.start)
    if (!isNewest()) return 'outdated'

    spoken = { ...passage, start, sound }
    follow(sound, start)
    const rate = getters['ReadingSettingsStore/getPlaybackRate']
    const words = getters['PublicationStore/getParagraphAlignment'](getPublicationId(), paraId)?.[0]
    const end = passage.end ?? words?.at(-1)?.[1]
    if (end !== undefined) {
      stopAwaiting = awaitSpeechEnd({
        start,
        end,
        rate,
        getTime: () => getTime(sound),
        onEnd: () => onEnd(passage),
      })
    }
    const isHeard = await sound.play(rate)
    if (!isNewest()) return 'outdated'
    return isHeard ? 'heard' : 'refused'
  }

  async function cue(paraId: string, start: number, isNewest: () => boolean): Promise<void> {
    const link = links.value.find((held) => held.paraId === paraId && held.src)
    const sound = link && findSound(link)
    await sound?.prepare()
    if (sound && isNewest()) await seek(sound, start)
  }

  const isInBackground = (): boolean =>
    getters['ContextStore/isWebBackground'] ||
    (getters['ContextStore/isAndroid'] && getters['ContextStore/isAppInBackground'])

  const findHidden = (link: AudioLink) =>
    isInBackground() && spoken?.paraId === link.paraId ? spoken : undefined

  watch(
    () => getters['ContextStore/isWebBackground'],
    (isHidden) => {
      if (!isHidden && spoken) follow(spoken.sound, getTime(spoken.sound))
    },
  )
  onScopeDispose(silence)

  return {
    links,
    prepare,
    load,
    releaseAll,
    silence,
    speak,
    cue,
    getSpokenParagraph: () => spoken?.paraId,
    isInBackground,
    onTimeUpdate(link) {
      const hidden = findHidden(link)
      const time = hidden ? getTime(hidden.sound) : 0
      if (hidden && time >= hidden.start) store.commit('PlaybackStore/setCurrentTime', time)
    },
    onFileEnd(link) {
      const hidden = findHidden(link)
      if (hidden) onEnd(hidden)
    },
    onStop(link) {
      if (spoken?.paraId !== link.paraId || !spoken.sound.isStopped()) return
      if (!spoken.sound.checkErrors()) return void store.dispatch('PlaybackStore/pause')
      // A damaged sound breaks off: the paragraphs behind it can still be heard.
      stopAwaiting()
      onEnd(spoken)
    },
    onStart(link) {
      if (!spoken && findSound(link)?.isStopped() === false) void store.dispatch('PlaybackStore/continue')
    },
  }
}
