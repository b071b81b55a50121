import { AppConstants } from '@/core/constants/AppConstants'
import type { AppStore } from '@/core/readerStore'
import { HttpClient } from '@/data/HttpClient'
import { saveFile } from '@/platform/saveFile'

/**
 * Saves the audio of all excerpts as one file. The file is fetched first, because a link to another server would open
 * it instead of saving it.
 */
export async function saveCompilationAudio(store: AppStore, compilationId: string): Promise<void> {
  const url = await store.dispatch('CompilationsStore/getCompilationAudioLink', compilationId)
  const { data } = await HttpClient.get<Blob>(url, {
    responseType: 'blob',
    filePurpose: 'reading',
    maxTimeout: AppConstants.AUDIO_FILE_MAX_TIMEOUT,
  })
  saveFile(data, 'audio.m4a')
}
