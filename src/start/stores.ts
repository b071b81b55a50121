import type { StoreModule } from '@/core/store'

/** Every store module of the application, registered when it is created. */
export const stores: Record<string, StoreModule> = {}
