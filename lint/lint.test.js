import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Linter } from 'eslint'
import tseslint from 'typescript-eslint'
import { expect, onTestFinished, test } from 'vitest'
import { noImportCircles } from './noImportCircles.js'
import { noImportUpwards } from './noImportUpwards.js'

function lint(rule, cwd, filename, text) {
  const config = {
    files: ['**/*.ts'],
    languageOptions: { parser: tseslint.parser },
    plugins: { own: { rules: { rule } } },
    rules: { 'own/rule': 'error' },
  }
  return new Linter({ cwd }).verify(text, config, { filename }).map(({ messageId }) => messageId)
}

test('files that import each other are refused, however they do it', () => {
  const folder = mkdtempSync(join(tmpdir(), 'circles-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const files = {
    'early.ts': "import type { Late } from './late'",
    'late.ts': "export type Late = typeof import('./asked')",
    'asked.ts': "export const load = () => import('./early')",
    'apart.ts': "import { load } from './asked'",
  }
  for (const [name, text] of Object.entries(files)) writeFileSync(join(folder, name), text)
  const refused = Object.keys(files).filter(
    (name) =>
      lint(noImportCircles, folder, join(folder, name), readFileSync(join(folder, name), 'utf8')).length > 0,
  )
  expect(refused).toEqual(['early.ts', 'late.ts', 'asked.ts'])
})

test.each([
  ['reader/view/Page.ts', "import '@/reader/text/words'", []],
  ['reader/text/words.ts', "import '@/reader/view/Page'", ['upwards']],
  ['reader/text/words.ts', "import '../../start/main'", ['upwards']],
  ['reader/text/words.ts', "type Page = typeof import('@/reader/view/Page')", ['upwards']],
  ['reader/Page.ts', "import '@/reader/text/words'", []],
  ['reader/text/words.ts', "import '@/reader/Page'", ['upwards']],
  ['attic/box.ts', "import 'vue'", ['unplaced']],
])('%s: %s', (file, text, refusals) => {
  const rule = noImportUpwards(['reader/text', 'reader/view', 'reader', 'start'])
  expect(lint(rule, '/house', `/house/src/${file}`, text)).toEqual(refusals)
})
