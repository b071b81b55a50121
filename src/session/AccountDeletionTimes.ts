/** Values of `delay` in a request to delete an account. */
export const AccountDeletionTimes = { DELETE_NOW: 'now' } as const
