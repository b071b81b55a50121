import { expect, test } from 'vitest'
import { useApplication } from './support/useApplication'

const application = useApplication()

test.each(['specimen-en', 'specimen-ar', 'specimen-markup-en', 'specimen-markup-ar'])(
  'whatever a book holds fits into the window: %s',
  async (id) => {
    const page = await application.newPage()
    await page.request.post(`${application.url}server/test/addSpecimenToCatalogue`, { data: { id } })
    // From a paragraph in the middle all of them are drawn.
    await page.goto(`${application.url}#/${id}/?paraId=para_40`)
    await page.locator('.item.is-last [id^=para_]').waitFor({ state: 'attached' })
    for (const width of [390, 768, 769, 1400]) {
      await page.setViewportSize({ width, height: 900 })
      const tooWide = await page
        .locator('.item')
        .evaluateAll((items) =>
          items.filter((item) => item.scrollWidth > item.clientWidth).map((item) => item.innerHTML),
        )
      expect(tooWide, `${width} px`).toEqual([])
    }
  },
)
