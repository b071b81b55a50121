import { expect, test } from 'vitest'
import { escapeText, safeLink, safeWebLink } from '@/core/SafeMarkup'
import { sanitize, sanitizeBook } from '@/core/sanitize'

test('an escaped value reads letter by letter, also in an attribute', () => {
  const typed = `Tom & "Jerry" <img src=x onerror='alert(1)'>`
  const holder = document.createElement('div')
  holder.innerHTML = `<b title="${escapeText(typed)}">${escapeText(typed)}</b>`
  expect(holder.textContent).toBe(typed)
  expect(holder.querySelector('b')?.title).toBe(typed)
})

test('book markup keeps what the reader finds its elements by', () => {
  const markup =
    '<p class="par" id="a1" dir="rtl" data-yrnid="k7" epub:type="footnote"><span dropcap-dummy="">T</span>oad</p>'
  expect(sanitize(markup)).toBe(markup)
})

test.each([
  ['<img src="x" onerror="alert(1)">', '<img src="x">'],
  ['<a href="javascript:alert(1)">x</a>', '<a>x</a>'],
  ['<script>alert(1)</script>', ''],
  ['<svg><script>alert(1)</script></svg>', '<svg></svg>'],
  ['<iframe srcdoc="<script>alert(1)</script>"></iframe>', ''],
  ['<style>body { display: none }</style>', ''],
  ['<form action="https://example.org/">Your password<input type="password"></form>', 'Your password'],
  ['<dialog open>x</dialog>', 'x'],
  [
    '<svg overflow="visible" width="1"><rect fill="url(https://x.example/a)" width="9999"></rect></svg>',
    '<svg width="1"><rect width="9999"></rect></svg>',
  ],
])('what could run, ask, cover or restyle is taken out of %s', (markup, safe) => {
  expect(sanitize(`a${markup}`)).toBe(`a${safe}`)
  expect(sanitizeBook(`a${markup}`)).toBe(`a${safe}`)
})

test.each([
  ['position: fixed; inset: 0; color: red', 'color: red;', 'inset: 0px; color: red;'],
  [
    'background-image: url(//x.example/a); background-color: red; font-size: 900px',
    'background-color: red;',
    'background-color: red; font-size: 900px;',
  ],
  ['position: relative; z-index: 99; top: -2em', '', 'position: relative; top: -2em;'],
  ['position: var(--a, fixed)', '', ''],
  ['--a: url(//x.example/a); background-image: var(--a)', '', 'background-image: var(--a);'],
  ['background-image: u\\72l(//x.example/a), var(--a, none)', '', ''],
  ['list-style: u\\72l(//x.example/a) var(--a,)', '', ''],
  ['content: image-set("//x.example/a" 1x)', '', ''],
])('of the style "%s" notes keep "%s", books "%s"', (style, inNotes, inBooks) => {
  const write = (kept: string) => (kept ? `<b style="${kept}">x</b>` : '<b>x</b>')
  const markup = `<b/style='${style}'>x</b>`
  expect(sanitize(markup)).toBe(write(inNotes))
  expect(sanitizeBook(markup)).toBe(write(inBooks))
})

test('a book looks as its files say', () => {
  const markup =
    '<p style="text-indent: 2em; margin: 0 10%; line-height: 2; white-space: pre-wrap">a</p>' +
    '<img style="float: left; width: 40%" src="/a.png"><aside style="display: none">b</aside>' +
    '<audio controls=""><source src="/a.mp3" type="audio/mpeg"></audio>'
  expect(sanitizeBook(markup)).toBe(markup)
})

test.each([
  ['https://x.example/a.png', false],
  ['//x.example/a.png', false],
  ['/server/a.png', true],
  ['data:image/png;base64,AA==', true],
  [`blob:${location.origin}/1`, true],
])('a picture or sound from %s: %s', (address, isLet) => {
  for (const element of ['img', 'audio', 'video']) {
    expect(
      sanitize(`<${element} src="${address}" srcset="${address}" poster="${address}">`).includes(address),
    ).toBe(isLet)
  }
  const sound = `<audio><source src="${address}" srcset="${address}"></audio>`
  expect(sanitize(sound)).toBe('<audio></audio>')
  expect(sanitizeBook(sound).includes(address)).toBe(isLet)
})

test.each([
  'color: rgb(230, 0, 0);',
  'background-color: #fbc333; text-align: center; direction: rtl',
  'font-family: serif; font-size: 1.5em; font-style: italic; font-weight: 700; text-decoration: underline',
])('the words of notes and books keep the style "%s"', (style) => {
  const markup = `<p><span style="${style}">old</span> house</p>`
  expect(sanitize(markup)).toBe(markup)
})

test.each([
  ['https://example.org/', true],
  ['http://example.org/a?b=c', true],
  ['mailto:a@example.org', true],
  ['/library/', true],
  ['file:///etc/hosts', false],
  ['tel:1', false],
  ['data:text/html,x', false],
  ['javascript:alert(1)', false],
  [' java\nscript:alert(1)', false],
  ['https://', false],
])('a link to %j: %s', (address, isLet) => {
  expect(safeLink(address)).toBe(isLet ? address : undefined)
})

test.each([
  ['https://reader.example.org/app/#/book/?uid=7', true],
  ['https://reader.example.org/app', true],
  ['https://reader.example.org/application/', false],
  ['https://reader.example.org/app/../admin/', false],
  ['https://reader.example.org@example.net/app/', false],
  ['mailto:a@example.org', false],
])('a redirect to %s: %s', (address, isLet) => {
  expect(safeLink(address, ['', 'https://reader.example.org/app/'])).toBe(isLet ? address : undefined)
})

test.each([
  ['https://books.example/fox', 'https://books.example/fox'],
  ['mailto:fox@books.example', undefined],
  ['javascript:alert(1)', undefined],
  ['', undefined],
])('"%s" as a page of the web is %s', (address, link) => {
  expect(safeWebLink(address)).toBe(link)
})
