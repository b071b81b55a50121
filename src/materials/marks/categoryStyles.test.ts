import { expect, test } from 'vitest'
import { Annotation } from '@/materials/marks/Annotation'
import { MaterialHighlighter, StyleNamespaces } from '@/materials/marks/MaterialHighlighter'

const presetDay = 'rgba(254,254,60,1)'
const presetNight = 'rgba(139,100,14,1)'

test.each([
  ['#fefe3c', '#8b640e', [presetDay, presetNight]],
  ['#102030', 'url(//x)', ['rgba(16,32,48,1)', presetNight]],
  ['red}body{display:none', '#102030', [presetDay, 'rgba(16,32,48,1)']],
])('the colours %s and %s are drawn as %j', (color, nightColor, drawn) => {
  const rules = JSON.stringify(Annotation.getCategoryStyle({ color, nightColor, underline: false }, '.cat'))
  drawn.forEach((part) => expect(rules).toContain(part))
  expect(rules).not.toMatch(/display|url/)
})

test('an underline is drawn as one, and rules are there once after they were cleared', () => {
  const styleContainer = document.createElement('div')
  const place = { styleContainer, NS: StyleNamespaces.ANNOTATIONS }
  const styles = Annotation.getCategoryStyle(
    { color: '#697fbe', nightColor: '#102030', underline: 'pencilUnderline' },
    '.cat',
  )
  for (let time = 0; time < 2; time += 1) {
    MaterialHighlighter.clearCategoryStyles(place)
    MaterialHighlighter.injectCategoryStyles({ ...place, styles })
  }
  expect(styleContainer.textContent.split('.cat {box-shadow: inset 0 -2px 0 #697fbe;}')).toHaveLength(2)
})

test('the dot beside the name of a type that underlines is filled, by day and at night', () => {
  const styles = Annotation.getCategoryStyle(
    { color: '#102030', nightColor: '#405060', underline: 'pencilUnderline' },
    '.cat',
  )
  MaterialHighlighter.injectCategoryStyles({
    styleContainer: document.head,
    NS: StyleNamespaces.ANNOTATIONS,
    styles,
  })
  document.body.innerHTML =
    '<i class="cat marker"></i><p class="night-theme-template"><i class="cat circle-icon"></i></p>'
  const drawn = [...document.querySelectorAll('.cat')].map((dot) => getComputedStyle(dot).backgroundColor)
  expect(drawn).toEqual(['rgb(16, 32, 48)', 'rgb(64, 80, 96)'])
})
