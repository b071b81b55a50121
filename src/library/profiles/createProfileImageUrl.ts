/**
 * Returns the URL of the image of an author or genre, or "" if the file name is missing or could lead out of the
 * folder.
 */
export const createProfileImageUrl = (
  serverUrl: string,
  folder: 'author-images' | 'genre-images',
  name?: string,
): string => (name && !/[/\\]|\.\./.test(name) ? `${serverUrl}${folder}/${encodeURIComponent(name)}` : '')
