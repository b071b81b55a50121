import { shallowReactive, type Component } from 'vue'
import type { PopupName } from '@/core/constants/navigation/PopupNames'
import { LocalizationService } from '@/i18n/LocalizationService'

export type ToasterName =
  | 'Toaster'
  | 'ErrorToaster'
  | 'SwitchCompilationToaster'
  | 'SharedCompilationToaster'
  | 'ReturnToCourseToaster'

/** All components that `PopupHost` renders. `LoadingView` is the loader. */
export type PopupComponentName = PopupName | ToasterName | 'LoadingView'

export interface PopupEntry {
  load: () => Promise<{ default: Component }>
  /** Whether the code is loaded right after the first screen. The popup then opens without delay, and also offline. */
  isEager?: boolean
}

export type PopupTable = Partial<Record<PopupComponentName, PopupEntry>>

let table: PopupTable = {}
const components = shallowReactive(new Map<PopupComponentName, Component>())

export function setPopupTable(popups: PopupTable): void {
  table = popups
  components.clear()
}

export const isPopupRegistered = (name: PopupComponentName): boolean => Boolean(table[name])

/** Returns undefined until the component has been loaded. */
export const getPopupComponent = (name: PopupComponentName): Component | undefined => components.get(name)

/** Rejects if the code cannot be loaded. The next call tries again. */
export async function loadPopup(name: PopupComponentName): Promise<void> {
  const entry = table[name]
  if (!entry || components.has(name)) return
  // The first screen is shown with only some of the messages. The popup may need the others.
  const [{ default: component }] = await Promise.all([
    entry.load(),
    LocalizationService.loadAllEnglishMessages(),
  ])
  components.set(name, component)
}

/**
 * Loads the popups with `isEager` one after another. On a slow connection, a book that the user opens would otherwise
 * have to wait for all of them.
 */
export async function loadEagerPopups(): Promise<void> {
  for (const name of Object.keys(table) as PopupComponentName[]) {
    if (!table[name]?.isEager) continue
    try {
      await loadPopup(name)
    } catch {
      // The popup is loaded when it opens.
    }
  }
}
