import { readdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress } from 'node:zlib'
import type { Plugin } from 'vite'

const compress = promisify(brotliCompress)

/** Pictures and newer typefaces are packed already, and people edit the host page. */
const packable = /^(assets|fonts)[\\/].*\.(js|css|svg|otf|ttf)$/

async function packFile(path: string): Promise<void> {
  const file = await readFile(path)
  const packed = await compress(file)
  if (packed.length < file.length) await writeFile(`${path}.br`, packed)
}

/** Writes a packed file beside each that gains by it: a web server has no time to pack as tightly. */
export function compressFilesPlugin(): Plugin {
  return {
    name: 'pack-files',
    apply: 'build',
    async writeBundle({ dir = '' }) {
      const paths = await readdir(dir, { recursive: true })
      await Promise.all(paths.filter((path) => packable.test(path)).map((path) => packFile(join(dir, path))))
    },
  }
}
