import { expect, onTestFinished, test, vi } from 'vitest'
import { saveCompilationAudio } from '@/compilations/menu/saveCompilationAudio'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'

test('the audio of a compilation is saved even if it takes longer than 10 s to arrive', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  vi.spyOn(window, 'fetch').mockImplementation(async (_url, init) => {
    const body = new ReadableStream({
      async start(stream) {
        init?.signal?.addEventListener('abort', () => stream.error(new Error('aborted')))
        await PromiseUtils.wait(8000)
        stream.enqueue(new Uint8Array(1))
        await PromiseUtils.wait(8000)
        stream.close()
      },
    })
    return new Response(body)
  })
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue()
  const store = createStoreForTest({
    CompilationsStore: { actions: { getCompilationAudioLink: async () => 'https://server.test/audio.m4a' } },
  })
  const saved = expect(saveCompilationAudio(store, 'compilation-1')).resolves.toBeUndefined()
  await vi.advanceTimersByTimeAsync(16_000)
  await saved
  expect(click).toHaveBeenCalledOnce()
})
