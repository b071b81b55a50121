import type { Component } from 'vue'
import type { PopupName } from '@/core/constants/navigation/PopupNames'

/** Which component a popup's name opens; one that is loaded on first use is an import function. */
export const popups: Partial<Record<PopupName, () => Promise<{ default: Component }>>> = {}
