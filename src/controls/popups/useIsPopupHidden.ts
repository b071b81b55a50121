import { inject, provide, type ComputedRef, type InjectionKey } from 'vue'

const key: InjectionKey<ComputedRef<boolean>> = Symbol('isOpenedPopupHidden')

/** Whoever draws an opened popup tells the dialogs inside whether it has to wait unseen. */
export const provideIsPopupHidden = (isHidden: ComputedRef<boolean>): void => provide(key, isHidden)

export const useIsPopupHidden = (): ComputedRef<boolean> | undefined => inject(key, undefined)
