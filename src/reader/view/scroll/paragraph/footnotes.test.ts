import { beforeEach, expect, test } from 'vitest'
import {
  labelFootnoteLinks,
  setAllFootnotesShown,
  toggleFootnote,
} from '@/reader/view/scroll/paragraph/footnotes'

const getLink = (id: string) => document.querySelector(`a[href="#${id}"]`)!
const getDisplays = () => [...document.querySelectorAll('aside')].map(({ style }) => style.display)

beforeEach(() => {
  document.body.innerHTML = `<div class="book-content-wrapper">
    <a href="#note_1" epub:type="noteref"></a><a href="#note_2" epub:type="noteref"></a><a href="#1.x" epub:type="noteref"></a>
    <style>#note_1 { display: none }</style><aside id="note_1"></aside><aside id="note_2"></aside></div>`
})

test('the first click on a footnote link shows the footnote, the next one hides it', () => {
  toggleFootnote(getLink('note_1'), document)
  expect(getDisplays()).toEqual(['block', ''])
  toggleFootnote(getLink('note_1'), document)
  toggleFootnote(getLink('1.x'), document)
  expect(getDisplays()).toEqual(['none', ''])
})

test('the first click hides a footnote that was visible from the beginning', () => {
  toggleFootnote(getLink('note_2'), document)
  expect(getDisplays()).toEqual(['', 'none'])
})

test('setAllFootnotesShown shows all footnotes, and hides them again', () => {
  toggleFootnote(getLink('note_1'), document)
  setAllFootnotesShown(document, true)
  expect(getDisplays()).toEqual(['block', 'block'])
  setAllFootnotesShown(document, false)
  expect(getDisplays()).toEqual(['none', 'none'])
})

test('a footnote link has its number as a label for screen readers', () => {
  const link = getLink('note_1')
  link.setAttribute('data-fnid', '7')
  labelFootnoteLinks(document)
  expect([link.role, link.ariaLabel]).toEqual(['doc-noteref', '7'])
})
