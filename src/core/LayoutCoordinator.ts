interface Viewport {
  width: number
  height: number
}

export interface LayoutContext {
  viewport: Viewport
  oldViewport: Viewport
  /** Why this pass runs: `resizing`, `orienting` or a reason given to `layout`. */
  events: Record<string, true>
}

export interface LayoutConsumer {
  id: string | number
  layout: (context: LayoutContext) => void
}

const RESIZE_DELAY_MS = 100

const measure = (): Viewport => ({ width: window.innerWidth, height: window.innerHeight })

/** Listens to the window once for all who must measure again, and calls them in one pass within a frame. */
function createLayoutCoordinator() {
  const context: LayoutContext = { viewport: measure(), oldViewport: { width: 0, height: 0 }, events: {} }
  let consumers: LayoutConsumer[] = []
  let reasons: Record<string, true> = {}
  let frame = 0
  let resizeTimer: ReturnType<typeof setTimeout> | undefined

  function pass(): void {
    context.oldViewport = context.viewport
    context.viewport = measure()
    context.events = reasons
    reasons = {}
    for (const consumer of [...consumers]) consumer.layout(context)
  }

  function layout(reason = '?'): void {
    reasons[reason] = true
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(pass)
  }

  window.addEventListener('resize', () => {
    clearTimeout(resizeTimer)
    resizeTimer = setTimeout(() => layout('resizing'), RESIZE_DELAY_MS)
  })
  window.addEventListener('orientationchange', () => layout('orienting'))

  return {
    context,
    layout,
    register(consumer: LayoutConsumer): void {
      if (!consumers.some(({ id }) => id === consumer.id)) consumers.push(consumer)
    },
    unregister(id: string | number): void {
      consumers = consumers.filter((consumer) => consumer.id !== id)
    },
  }
}

export const LayoutCoordinator = createLayoutCoordinator()
