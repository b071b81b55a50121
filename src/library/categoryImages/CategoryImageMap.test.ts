import { expect, test } from 'vitest'
import { getVisiblePixelShareForTest } from '@/controls/pictures/getVisiblePixelShareForTest'
import { CategoryImageMap } from './CategoryImageMap'

const categories = [
  'Bahai Buddhist Children Christian Confucian Drama Hindu History Ideas Islam Jainism',
  'Judaism New Novels Religion Science ShortStories Tao Verse Zoroastrian',
].flatMap((names) => names.split(' '))
const names = [...categories.map((name) => `category_cover_${name}`), 'category_dummy_cover']

test.each(names)('the image %s exists and has no transparent parts', async (name) => {
  expect(await getVisiblePixelShareForTest(CategoryImageMap[`./${name}.webp`] ?? '')).toBe(1)
})
