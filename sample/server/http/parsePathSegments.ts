import { HttpError } from './HttpError'

const isSafeName = (name: string): boolean => /^[\w.-]+$/.test(name) && !/^\.+$/.test(name)

/** The names of a path; a doubled slash counts as one. Whatever could lead out of a folder is refused. */
export function parsePathSegments(path: string): string[] {
  const names = path.split('/').filter((name) => name !== '')
  const unsafe = names.find((name) => !isSafeName(name))
  if (unsafe !== undefined) throw new HttpError(400, `"${unsafe}" is no name.`)
  return names
}
