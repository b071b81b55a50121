import { expect, test } from 'vitest'
import { createApp, h, withDirectives } from 'vue'
import { emptyCover, vCoverFallback } from '@/controls/pictures/CoverFallback'

test.each([undefined, 'data:image/png;base64,broken'])(
  'the empty cover replaces an image with the URL %s',
  async (src) => {
    const page = document.createElement('div')
    createApp(() => withDirectives(h('img', { src }), [[vCoverFallback]])).mount(page)
    await expect.poll(() => page.querySelector('img')?.getAttribute('src')).toBe(emptyCover)
  },
)
