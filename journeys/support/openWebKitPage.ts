import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { createServer, type AddressInfo } from 'node:net'
import { onTestFinished, vi } from 'vitest'

export interface WebKitPage {
  goto(url: string): Promise<void>
  /** Clicks the button with this text. WebKit plays audio only after a real click, not after a scripted one. */
  clickButton(text: string): Promise<void>
  evaluate<Result>(run: () => Result): Promise<Result>
}

async function findFreePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  server.close()
  return port
}

/**
 * Opens a page in WebKit, the browser engine of Safari and of all browsers on an iPhone. The page closes when the test
 * ends.
 */
export async function openWebKitPage(userAgent: string): Promise<WebKitPage> {
  const display = spawn('Xvfb', ['-displayfd', '3'], { stdio: ['ignore', 'ignore', 'ignore', 'pipe'] })
  // This also ends WebKit, which cannot run without its display.
  onTestFinished(() => void display.kill())
  const [displayNumber] = (await once(display.stdio[3]!, 'data')) as [Buffer]
  const port = await findFreePort()
  const driver = spawn('WebKitWebDriver', [`--port=${port}`], {
    stdio: 'ignore',
    // Prevents WebKit from using a PulseAudio server. With one, audio might not play at its normal speed.
    env: {
      ...process.env,
      DISPLAY: `:${displayNumber}`.trim(),
      GDK_BACKEND: 'x11',
      PULSE_SERVER: 'none',
    },
  })
  onTestFinished(() => void driver.kill())

  const driverUrl = `http://127.0.0.1:${port}`
  async function sendCommand<Result>(path: string, body: object): Promise<Result> {
    const response = await fetch(driverUrl + path, { method: 'POST', body: JSON.stringify(body) })
    const { value } = (await response.json()) as { value: Result }
    if (!response.ok) throw new Error(`WebKit: ${JSON.stringify(value)}`)
    return value
  }
  await vi.waitFor(() => fetch(`${driverUrl}/status`), { timeout: 60_000 })
  const args = ['--automation', '--autoplay-policy=allow-without-sound', `--user-agent=${userAgent}`]
  const { sessionId } = await sendCommand<{ sessionId: string }>('/session', {
    capabilities: { alwaysMatch: { 'webkitgtk:browserOptions': { args } } },
  })
  const session = `/session/${sessionId}`

  return {
    goto: (url) => sendCommand(`${session}/url`, { url }),
    async clickButton(text) {
      const query = { using: 'xpath', value: `//button[contains(., "${text}")]` }
      // The response has one field, whose name the WebDriver standard defines and whose value is the element's id.
      const [elementId] = Object.values(
        await sendCommand<Record<string, string>>(`${session}/element`, query),
      )
      await sendCommand(`${session}/element/${elementId}/click`, {})
    },
    evaluate: (run) => sendCommand(`${session}/execute/sync`, { script: `return (${run})()`, args: [] }),
  }
}
