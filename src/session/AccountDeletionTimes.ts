export const AccountDeletionTimes = { DELETE_NOW: 'now' } as const
