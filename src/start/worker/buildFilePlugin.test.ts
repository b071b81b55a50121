import { expect, test, vi } from 'vitest'
import { createBuildFilePlugin } from '@/start/worker/buildFilePlugin'

const plugin = createBuildFilePlugin(['index.html', 'assets/index-new.js', 'assets/FAQPage-new.js'])
const createPage = (script: string) =>
  new Response(`<script type="module" crossorigin src="./assets/${script}"></script>`, {
    headers: { 'Content-Type': 'text/html' },
  })

test.each([
  ['index.html of the old build', 'index.html', 'index-old.js'],
  ['index.html instead of a missing script', 'assets/FAQPage-new.js', 'index-new.js'],
])('the service worker never stores %s', async (_title, path, script) => {
  const request = new Request(`https://books.example/${path}`)
  const fetchFile = vi.spyOn(window, 'fetch').mockImplementation(async () => createPage(script))
  const handleResponse = () => plugin.fetchDidSucceed({ request, response: createPage(script) })
  await expect(handleResponse()).rejects.toThrow(path)

  // The browser had cached the wrong file, but the server has the right one by now.
  const rightFile = path === 'index.html' ? createPage('index-new.js') : new Response('export {}')
  fetchFile.mockResolvedValue(rightFile)
  expect(await handleResponse()).toBe(rightFile)
  expect(fetchFile).toHaveBeenLastCalledWith(request.url, { cache: 'reload' })

  const findStored = (cachedResponse: Response) =>
    plugin.cachedResponseWillBeUsed({ request, cachedResponse })
  expect(await findStored(createPage(script))).toBeUndefined()
  expect(await findStored(rightFile)).toBe(rightFile)
})

test('the service worker stores an index.html to which the server has added a script and a version', async () => {
  const request = new Request('https://books.example/index.html')
  const page = await createPage('index-new.js?v=7').text()
  const headers = { 'Content-Type': 'text/html' }
  const response = new Response(`<script type="module" src="./stats.js"></script>${page}`, { headers })
  expect(await plugin.fetchDidSucceed({ request, response })).toBe(response)
})
