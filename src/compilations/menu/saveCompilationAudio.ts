import { AppConstants } from '@/core/constants/AppConstants'
import type { AppStore } from '@/core/readerStore'
import { HttpClient } from '@/data/HttpClient'
import { saveFile } from '@/platform/saveFile'

/** All excerpts as one sound file. A link to another server would open it in place of the page. */
export async function saveCompilationAudio(store: AppStore, compilationId: string): Promise<void> {
  const address = await store.dispatch('CompilationsStore/getCompilationAudioLink', compilationId)
  const { data } = await HttpClient.get<Blob>(address, {
    responseType: 'blob',
    timeout: AppConstants.AUDIO_FILE_MAX_TIMEOUT,
  })
  saveFile(data, 'audio.m4a')
}
