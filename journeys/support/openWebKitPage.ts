import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { createServer, type AddressInfo } from 'node:net'
import { onTestFinished, vi } from 'vitest'

export interface WebKitPage {
  goto(address: string): Promise<void>
  /** As a hand does it: until then no sound is allowed. */
  clickButton(button: string): Promise<void>
  evaluate<Result>(look: () => Result): Promise<Result>
}

async function findFreePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  server.close()
  return port
}

/** A window of the engine that Safari and every browser of an iPhone have, until the test ends. */
export async function openWebKitPage(userAgent: string): Promise<WebKitPage> {
  const screen = spawn('Xvfb', ['-displayfd', '3'], { stdio: ['ignore', 'ignore', 'ignore', 'pipe'] })
  // The window goes with its screen.
  onTestFinished(() => void screen.kill())
  const [number] = (await once(screen.stdio[3]!, 'data')) as [Buffer]
  const port = await findFreePort()
  const driver = spawn('WebKitWebDriver', [`--port=${port}`], {
    stdio: 'ignore',
    // Without a sound server a sound runs on time.
    env: { ...process.env, DISPLAY: `:${number}`.trim(), GDK_BACKEND: 'x11', PULSE_SERVER: 'none' },
  })
  onTestFinished(() => void driver.kill())

  const address = `http://127.0.0.1:${port}`
  async function call<Result>(path: string, body: object): Promise<Result> {
    const answer = await fetch(address + path, { method: 'POST', body: JSON.stringify(body) })
    const { value } = (await answer.json()) as { value: Result }
    if (!answer.ok) throw new Error(`WebKit: ${JSON.stringify(value)}`)
    return value
  }
  await vi.waitFor(() => fetch(`${address}/status`), { timeout: 60_000 })
  const args = ['--automation', '--autoplay-policy=allow-without-sound', `--user-agent=${userAgent}`]
  const { sessionId } = await call<{ sessionId: string }>('/session', {
    capabilities: { alwaysMatch: { 'webkitgtk:browserOptions': { args } } },
  })
  const page = `/session/${sessionId}`

  return {
    goto: (url) => call(`${page}/url`, { url }),
    async clickButton(button) {
      const place = { using: 'xpath', value: `//button[contains(., "${button}")]` }
      const [element] = Object.values(await call<Record<string, string>>(`${page}/element`, place))
      await call(`${page}/element/${element}/click`, {})
    },
    evaluate: (look) => call(`${page}/execute/sync`, { script: `return (${look})()`, args: [] }),
  }
}
