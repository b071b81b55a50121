/**
 * Whether a name from a server must not become part of a URL or file path. It could lead out of its folder or add a
 * query to the URL.
 */
export const isUnsafeName = (name: unknown): boolean => typeof name !== 'string' || /[/\\?#%]|\.\./.test(name)
