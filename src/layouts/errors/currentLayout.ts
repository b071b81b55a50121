import type { Router } from 'vue-router'
import type { ErrorRecord } from '@/layouts/errors/ErrorRecord'

interface CurrentLayout {
  router?: Router
  showError(error: ErrorRecord): void
}

/** Errors from before the layout exists are shown nowhere. */
export let currentLayout: CurrentLayout = { showError: () => {} }

export function setCurrentLayout(layout: CurrentLayout): void {
  currentLayout = layout
}
