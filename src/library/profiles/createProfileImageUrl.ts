/** Of an author or a genre; "" without a picture. A name from the server must not lead out of the folder. */
export const createProfileImageUrl = (
  serverUrl: string,
  folder: 'author-images' | 'genre-images',
  name?: string,
): string => (name && !/[/\\]|\.\./.test(name) ? `${serverUrl}${folder}/${encodeURIComponent(name)}` : '')
