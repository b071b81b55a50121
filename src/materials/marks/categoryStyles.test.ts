import { expect, test } from 'vitest'
import { Annotation } from '@/materials/marks/Annotation'
import { StyleNamespaces } from '@/materials/marks/StyleNamespaces'
import { MaterialHighlighter } from '@/materials/marks/MaterialHighlighter'

const presetColor = 'rgba(254,254,60,1)'
const presetNightColor = 'rgba(139,100,14,1)'

test.each([
  ['#fefe3c', '#8b640e', [presetColor, presetNightColor]],
  ['#102030', 'url(//x)', ['rgba(16,32,48,1)', presetNightColor]],
  ['red}body{display:none', '#102030', [presetColor, 'rgba(16,32,48,1)']],
])(
  'a category with the colours "%s" and "%s" gets only valid colours in its CSS: %j',
  (color, nightColor, expected) => {
    const rules = JSON.stringify(Annotation.getCategoryStyle({ color, nightColor, underline: false }, '.cat'))
    expected.forEach((part) => expect(rules).toContain(part))
    expect(rules).not.toMatch(/display|url/)
  },
)

test('clearing the styles and adding them again does not duplicate the rule of an underline', () => {
  const styleContainer = document.createElement('div')
  const target = { styleContainer, NS: StyleNamespaces.ANNOTATIONS }
  const styles = Annotation.getCategoryStyle(
    { color: '#697fbe', nightColor: '#102030', underline: 'pencilUnderline' },
    '.cat',
  )
  for (let time = 0; time < 2; time += 1) {
    MaterialHighlighter.clearCategoryStyles(target)
    MaterialHighlighter.injectCategoryStyles({ ...target, styles })
  }
  expect(styleContainer.textContent.split('.cat {box-shadow: inset 0 -2px 0 #697fbe;}')).toHaveLength(2)
})

test('the dot next to the name of an underline category has its colour, and its night colour in the night theme', () => {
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
  const colors = [...document.querySelectorAll('.cat')].map((dot) => getComputedStyle(dot).backgroundColor)
  expect(colors).toEqual(['rgb(16, 32, 48)', 'rgb(64, 80, 96)'])
})
