import { expect, test } from 'vitest'
import { useApplication } from './support/useApplication'

const application = useApplication()

test.each(['specimen-en', 'specimen-ar', 'specimen-markup-en', 'specimen-markup-ar'])(
  'no paragraph, table or image of the book "%s" is wider than the window',
  async (id) => {
    const page = await application.newPage()
    await application.server.call('addSpecimenToCatalogue', { id })
    // The book is so short that the reader renders all of its paragraphs if it opens in the middle.
    await page.goto(`${application.url}#/${id}/?paraId=para_40`)
    await page.locator('.item.is-last [id^=para_]').waitFor({ state: 'attached' })
    for (const width of [390, 768, 769, 1400]) {
      await page.setViewportSize({ width, height: 900 })
      const wideItems = await page
        .locator('.item')
        .evaluateAll((items) =>
          items.filter((item) => item.scrollWidth > item.clientWidth).map((item) => item.innerHTML),
        )
      expect(wideItems, `${width} px`).toEqual([])
    }
  },
)
