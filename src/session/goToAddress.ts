/** Leaves the application for another page. */
export const goToAddress = (address: string): void => location.assign(address)
