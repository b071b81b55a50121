import { readdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress } from 'node:zlib'
import type { Plugin } from 'vite'

const compress = promisify(brotliCompress)

/**
 * Matches the files to compress. Images and .woff2 fonts are already compressed. index.html is not included, because an
 * administrator may edit it after the build, and the compressed copy would then be outdated.
 */
const compressiblePath = /^(assets|fonts)[\\/].*\.(js|css|svg|otf|ttf)$/

async function compressFile(path: string): Promise<void> {
  const file = await readFile(path)
  const compressedFile = await compress(file)
  if (compressedFile.length < file.length) await writeFile(`${path}.br`, compressedFile)
}

/**
 * Vite plugin that adds a compressed copy of each file that becomes smaller. These copies are smaller than what a web
 * server can create during a request.
 */
export function compressFilesPlugin(): Plugin {
  return {
    name: 'compress-files',
    apply: 'build',
    async writeBundle({ dir = '' }) {
      const paths = await readdir(dir, { recursive: true })
      const compressiblePaths = paths.filter((path) => compressiblePath.test(path))
      await Promise.all(compressiblePaths.map((path) => compressFile(join(dir, path))))
    },
  }
}
