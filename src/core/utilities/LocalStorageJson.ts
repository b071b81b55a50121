import { createJsonStorage } from '@/core/utilities/createJsonStorage'

export const LocalStorageJson = createJsonStorage(() => localStorage)
