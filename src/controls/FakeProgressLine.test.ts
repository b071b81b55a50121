import { expect, test } from 'vitest'
import { h, nextTick, ref } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import FakeProgressLine from './FakeProgressLine.vue'

test('when the task ends, the line becomes full, then empty', async () => {
  const task = ref('start')
  const render = () => h(FakeProgressLine, { task: task.value })
  await mountForTest({ render }, { store: createStoreForTest({}) })
  const line = document.querySelector<HTMLElement>('.progress-line')!
  const widths: string[] = []
  new MutationObserver(() => widths.push(line.style.width)).observe(line, { attributeFilter: ['style'] })

  task.value = 'stop'
  await nextTick()
  await expect.poll(() => widths).toEqual(['100%', '0%'])
  expect(line.style.height).toBe('1px')
})
