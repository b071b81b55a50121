/** Names from a server become parts of addresses and paths: none may lead out of its folder, or ask for more. */
export const isUnsafeName = (name: unknown): boolean => typeof name !== 'string' || /[/\\?#%]|\.\./.test(name)
