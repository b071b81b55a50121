import type { PopupName } from '@/core/constants/navigation/PopupNames'

/** Each popup's file adds the type of what it is opened with. */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface PopupContexts {}

export type PopupContext<Name extends PopupName> = (Name extends keyof PopupContexts
  ? PopupContexts[Name]
  : object) & { popupHidden?: boolean }

interface OpenRequest<Name extends PopupName, Context> {
  name: Name
  popupContext?: Context
  /** False when whoever opens the popup draws it. */
  shown?: boolean
}

/** One way to open a popup: its name decides what its context may hold. */
export type PopupRequest =
  | { [Name in PopupName]: OpenRequest<Name, PopupContext<Name>> }[PopupName]
  | OpenRequest<PopupName, undefined>

export type PopupUpdate = {
  [Name in PopupName]: { name: Name; popupContext: PopupContext<Name> }
}[PopupName]

export interface OpenedPopup {
  name: PopupName
  shown: boolean
  popupContext?: { popupHidden?: boolean }
}
