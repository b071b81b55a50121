/*
 * Checks the Vuetify setup against what the browser really renders. The global styles are imported
 * because the colours exist twice, as CSS variables and in the plugin's theme, and must stay
 * equal. Icons, sizes and dates are checked through mounted components.
 */
import '@/styles/global.css'
import { afterEach, expect, test } from 'vitest'
import { h } from 'vue'
import { useDate, useLocale } from 'vuetify'
import { VIcon } from 'vuetify/components/VIcon'
import { VProgressCircular } from 'vuetify/components/VProgressCircular'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { createVuetifyPlugin } from './createVuetifyPlugin'

afterEach(() => document.body.removeAttribute('class'))

// Sepia has no Vuetify theme of its own: it expects the same primary colour as the light theme,
// and only night uses the dark one.
test.each([
  ['qor', '', '#3c55ae'],
  ['qor', 'sepia-theme-template', '#3c55ae'],
  ['qor', 'night-theme-template', '#4180f6'],
  ['vorla', '', '#0e664a'],
  ['vorla', 'sepia-theme-template', '#0e664a'],
  ['vorla', 'night-theme-template', '#168060'],
])(
  'with the edition "%s" and the theme "%s", the primary colour is %s in CSS and in Vuetify',
  (brand, theme, color) => {
    document.body.className = `${brand}-app ${theme}`
    expect(getComputedStyle(document.body).getPropertyValue('--primary-color')).toBe(color)
    const { themes } = createVuetifyPlugin(brand).theme
    expect(themes.value[theme.startsWith('night') ? 'dark' : 'light']?.colors.primary).toBe(color)
  },
)

// An unknown edition adds no theme options, so Vuetify's own primary colour remains.
test('without an edition, the application starts with the default colours of Vuetify', () => {
  expect(createVuetifyPlugin(undefined).theme.themes.value.light?.colors.primary).not.toBe('#3c55ae')
})

test('Vuetify uses the icons of our sprite, and the global styles do not resize its controls', async () => {
  const render = () => [h(VIcon, { icon: '$expand' }), h(VProgressCircular, { size: 64 })]
  const { element } = await mountForTest({ render }, { store: createStoreForTest({}) })
  // The alias "$expand" maps to ico-arrow-chevron, which the icon refers to by the fragment of its
  // href.
  expect(element.querySelector('.v-icon use')?.getAttribute('href')).toMatch(/#ico-arrow-chevron$/)
  expect(element.querySelector('.v-progress-circular svg')?.getBoundingClientRect().width).toBe(64)
})

test('dates in Persian use the Gregorian calendar, and weeks start on Saturday', async () => {
  let dates: ReturnType<typeof useDate> | undefined
  // Both composables use injection, so they must be called inside the setup of a mounted
  // component.
  const setup = () => {
    useLocale().current.value = 'fa'
    dates = useDate()
    return () => null
  }
  await mountForTest({ setup }, { store: createStoreForTest({}) })
  // Months count from 0, so 11 is December. In the Persian calendar this day would fall in the
  // year 1405 instead of 2026.
  expect(dates?.format(new Date(2026, 11, 25), 'monthAndYear')).toBe('دسامبر ۲۰۲۶')
  expect(dates?.getWeekdays()[0]).toBe('ش')
})
