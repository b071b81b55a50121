import { createJsonStorage } from '@/core/storage/createJsonStorage'

export const LocalStorageJson = createJsonStorage(() => localStorage)
