import { shallowReactive, type Component } from 'vue'
import type { PopupName } from '@/core/constants/navigation/PopupNames'
import { LocalizationService } from '@/i18n/LocalizationService'

export type ToasterName =
  | 'Toaster'
  | 'ErrorToaster'
  | 'SwitchCompilationToaster'
  | 'SharedCompilationToaster'
  | 'ReturnToCourseToaster'
  | 'LoadingView'

export type PopupOrToasterName = PopupName | ToasterName

export interface PopupEntry {
  load: () => Promise<{ default: Component }>
  /** Fetched right after the first screen, so that it opens without a wait, offline too. */
  isEager?: boolean
}

export type PopupTable = Partial<Record<PopupOrToasterName, PopupEntry | null>>

let table: PopupTable = {}
const components = shallowReactive(new Map<PopupOrToasterName, Component>())

export function setPopupTable(popups: PopupTable): void {
  table = popups
  components.clear()
}

export const isPopupRegistered = (name: PopupOrToasterName): boolean => Boolean(table[name])

/** The component as soon as it has been loaded. */
export const getPopupComponent = (name: PopupOrToasterName): Component | undefined => components.get(name)

/** Rejects when its code cannot be fetched; the next call tries again. */
export async function loadPopup(name: PopupOrToasterName): Promise<void> {
  const entry = table[name]
  if (!entry || components.has(name)) return
  const [{ default: component }] = await Promise.all([entry.load(), LocalizationService.loadFullEnglish()])
  components.set(name, component)
}

/**
 * One after the other: a book that is opened meanwhile must not wait for all of them on a slow line.
 * The toaster comes first, since it tells of what fails.
 */
export async function loadEagerPopups(): Promise<void> {
  const names = (Object.keys(table) as PopupOrToasterName[]).filter((name) => table[name]?.isEager)
  for (const name of ['Toaster' as const, ...names]) await loadPopup(name).catch(() => undefined)
}
