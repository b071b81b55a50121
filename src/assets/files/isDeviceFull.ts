import { FileErrorCodes } from '@/core/constants/files/FileErrorCodes'

const { EXCEED_STORAGE_QUOTA, QUOTA_EXCEEDED_ERR } = FileErrorCodes

/** Returns whether the device has no space left. Browsers and phones report this with different codes. */
export const isDeviceFull = (failure: unknown): boolean =>
  ([EXCEED_STORAGE_QUOTA, QUOTA_EXCEEDED_ERR] as unknown[]).includes(Object(failure).code)
