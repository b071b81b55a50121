import { expect, test } from 'vitest'
import { escapeText, safeLink, safeWebLink } from '@/core/SafeMarkup'
import { sanitize, sanitizeBook } from '@/core/sanitize'

test('an escaped text is shown unchanged, in an element and in an attribute', () => {
  const text = `Tom & "Jerry" <img src=x onerror='alert(1)'>`
  const parent = document.createElement('div')
  parent.innerHTML = `<b title="${escapeText(text)}">${escapeText(text)}</b>`
  expect(parent.textContent).toBe(text)
  expect(parent.querySelector('b')?.title).toBe(text)
})

test('sanitize keeps the attributes by which the reader finds elements of a book', () => {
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
  ['<a target="w">x</a>', '<a target="_blank">x</a>'],
  ['<a rel="opener" target="_blank">x</a>', '<a target="_blank">x</a>'],
  [
    '<svg overflow="visible" width="1"><rect fill="url(https://x.example/a)" width="9999"></rect></svg>',
    '<svg width="1"><rect width="9999"></rect></svg>',
  ],
  [
    String.raw`<svg><rect fill="u\72l(//x.example/a)" mask='image-set("//x.example/a" 1x)' stroke="url(#b)"></rect></svg>`,
    '<svg><rect stroke="url(#b)"></rect></svg>',
  ],
])('sanitizing removes the dangerous parts of %s', (markup, safe) => {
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
])('sanitizing the style "%s" leaves "%s" in notes and "%s" in books', (style, inNotes, inBooks) => {
  const createMarkup = (expected: string) => (expected ? `<b style="${expected}">x</b>` : '<b>x</b>')
  const markup = `<b/style='${style}'>x</b>`
  expect(sanitize(markup)).toBe(createMarkup(inNotes))
  expect(sanitizeBook(markup)).toBe(createMarkup(inBooks))
})

test('sanitizeBook keeps the layout styles and the audio of a book', () => {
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
])('images, audio and video from %s are allowed: %s', (url, isAllowed) => {
  for (const element of ['img', 'audio', 'video']) {
    expect(sanitize(`<${element} src="${url}" srcset="${url}" poster="${url}">`).includes(url)).toBe(
      isAllowed,
    )
  }
  const audio = `<audio><source src="${url}" srcset="${url}"></audio>`
  expect(sanitize(audio)).toBe('<audio></audio>')
  expect(sanitizeBook(audio).includes(url)).toBe(isAllowed)
})

test.each([
  'color: rgb(230, 0, 0);',
  'background-color: #fbc333; text-align: center; direction: rtl',
  'font-family: serif; font-size: 1.5em; font-style: italic; font-weight: 700; text-decoration: underline',
])('text in notes and books keeps the style "%s"', (style) => {
  const markup = `<p><span style="${style}">old</span> house</p>`
  expect(sanitize(markup)).toBe(markup)
})

test.each([
  ['accepts', 'https://example.org/'],
  ['accepts', 'http://example.org/a?b=c'],
  ['accepts', 'mailto:a@example.org'],
  ['accepts', '/library/'],
  ['rejects', 'file:///etc/hosts'],
  ['rejects', 'tel:1'],
  ['rejects', 'data:text/html,x'],
  ['rejects', 'javascript:alert(1)'],
  ['rejects', ' java\nscript:alert(1)'],
  ['rejects', 'https://'],
])('safeLink %s the link %j', (decision, link) => {
  expect(safeLink(link)).toBe(decision === 'accepts' ? link : undefined)
})

test.each([
  ['accepts', 'https://reader.example.org/app/#/book/?uid=7'],
  ['accepts', 'https://reader.example.org/app'],
  ['rejects', 'https://reader.example.org/application/'],
  ['rejects', 'https://reader.example.org/app/../admin/'],
  ['rejects', 'https://reader.example.org@example.net/app/'],
  ['rejects', 'mailto:a@example.org'],
])('if only links into the folder "/app/" are allowed, safeLink %s %s', (decision, link) => {
  for (const folder of ['https://reader.example.org/app/', 'https://reader.example.org/app']) {
    expect(safeLink(link, ['', folder])).toBe(decision === 'accepts' ? link : undefined)
  }
})

test.each([
  ['https://books.example/fox', 'https://books.example/fox'],
  ['mailto:fox@books.example', undefined],
  ['javascript:alert(1)', undefined],
  ['', undefined],
])('safeWebLink of "%s" returns %s', (link, result) => {
  expect(safeWebLink(link)).toBe(result)
})
