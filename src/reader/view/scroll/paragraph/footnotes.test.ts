import { beforeEach, expect, test } from 'vitest'
import {
  labelFootnoteLinks,
  setAllFootnotesShown,
  toggleFootnote,
} from '@/reader/view/scroll/paragraph/footnotes'

const getMark = (id: string) => document.querySelector(`a[href="#${id}"]`)!
const getNotes = () => [...document.querySelectorAll('aside')].map(({ style }) => style.display)

beforeEach(() => {
  document.body.innerHTML = `<div class="book-content-wrapper">
    <a href="#note_1" epub:type="noteref"></a><a href="#note_2" epub:type="noteref"></a><a href="#1.x" epub:type="noteref"></a>
    <style>#note_1 { display: none }</style><aside id="note_1"></aside><aside id="note_2"></aside></div>`
})

test('a tap opens a note, the next one closes it', () => {
  toggleFootnote(getMark('note_1'), document)
  expect(getNotes()).toEqual(['block', ''])
  toggleFootnote(getMark('note_1'), document)
  toggleFootnote(getMark('1.x'), document)
  expect(getNotes()).toEqual(['none', ''])
})

test('the first tap closes a note that stands open in the text', () => {
  toggleFootnote(getMark('note_2'), document)
  expect(getNotes()).toEqual(['', 'none'])
})

test('all notes open together, and those that are open close', () => {
  toggleFootnote(getMark('note_1'), document)
  setAllFootnotesShown(document, true)
  expect(getNotes()).toEqual(['block', 'block'])
  setAllFootnotesShown(document, false)
  expect(getNotes()).toEqual(['none', 'none'])
})

test('a screen reader hears the number of a mark', () => {
  const mark = getMark('note_1')
  mark.setAttribute('data-fnid', '7')
  labelFootnoteLinks(document)
  expect([mark.role, mark.ariaLabel]).toEqual(['doc-noteref', '7'])
})
