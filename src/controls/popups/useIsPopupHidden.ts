import { inject, provide, type ComputedRef, type InjectionKey } from 'vue'

const key: InjectionKey<ComputedRef<boolean>> = Symbol('isOpenedPopupHidden')

/** Tells the dialogs inside an opened popup whether it is hidden: see `ManagePopupStore/hidePopup`. */
export const provideIsPopupHidden = (isHidden: ComputedRef<boolean>): void => provide(key, isHidden)

/** Returns undefined outside the popups that `ManagePopupStore` has opened. */
export const useIsPopupHidden = (): ComputedRef<boolean> | undefined => inject(key, undefined)

/** Whether the component is inside a popup that `ManagePopupStore` has opened. */
export const useIsInOpenedPopup = (): boolean => useIsPopupHidden() !== undefined
