import type { PopupName } from '@/core/constants/navigation/PopupNames'

/** The types of the popup contexts, by the popup's name. Each popup adds its own. */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface PopupContexts {}

export type PopupContext<Name extends PopupName> = (Name extends keyof PopupContexts
  ? PopupContexts[Name]
  : object) & { popupHidden?: boolean }

interface OpenRequest<Name extends PopupName, Context> {
  name: Name
  popupContext?: Context
  /** False if the caller renders the popup itself. */
  shown?: boolean
}

/** The parameters for opening a popup. Its name determines the type of its context. */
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
