import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Linter } from 'eslint'
import tseslint from 'typescript-eslint'
import { expect, onTestFinished, test } from 'vitest'
import { noCircularImport } from './noCircularImport.js'
import { noLaterLayer } from './noLaterLayer.js'

/** Returns the ids of the messages that the rule reports for the code. */
function lint(rule, cwd, filename, code) {
  const config = {
    files: ['**/*.ts'],
    languageOptions: { parser: tseslint.parser },
    plugins: { own: { rules: { rule } } },
    rules: { 'own/rule': 'error' },
  }
  return new Linter({ cwd }).verify(code, config, { filename }).map(({ messageId }) => messageId)
}

test('circular imports are reported, including imports of types and dynamic imports', () => {
  const folder = mkdtempSync(join(tmpdir(), 'circular-imports-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const codeByFile = {
    'typeOnly.ts': "import type { Imported } from './typeOfImport'",
    'typeOfImport.ts': "export type Imported = typeof import('./dynamic')",
    'dynamic.ts': "export const load = () => import('./typeOnly')",
    'outside.ts': "import { load } from './dynamic'",
  }
  for (const [name, code] of Object.entries(codeByFile)) writeFileSync(join(folder, name), code)
  const reported = Object.entries(codeByFile)
    .filter(([name, code]) => lint(noCircularImport, folder, join(folder, name), code).length > 0)
    .map(([name]) => name)
  expect(reported).toEqual(['typeOnly.ts', 'typeOfImport.ts', 'dynamic.ts'])
})

test.each([
  ['reader/view/Page.ts', "import '@/reader/text/words'", []],
  ['reader/text/words.ts', "import '@/reader/view/Page'", ['laterLayer']],
  ['reader/text/words.ts', "import '../../start/main'", ['laterLayer']],
  ['reader/text/words.ts', "type Page = typeof import('@/reader/view/Page')", ['laterLayer']],
  ['reader/Page.ts', "import '@/reader/text/words'", []],
  ['reader/text/words.ts', "import '@/reader/Page'", ['laterLayer']],
  ['unlisted/box.ts', "import 'vue'", ['unknownLayer']],
])(
  'a file may import only from its own layer and earlier ones: in %s, the code %s causes the errors %j',
  (file, code, messageIds) => {
    const rule = noLaterLayer(['reader/text', 'reader/view', 'reader', 'start'])
    expect(lint(rule, '/project', `/project/src/${file}`, code)).toEqual(messageIds)
  },
)
