/*
 * Adapts the requests for authors or genres to the `RecordSource` interface, so that the shared
 * list and edit logic can work with both. `type` decides which fields of a search response are
 * read and how the image folder and the id field of the upload form are called. The other calls
 * are passed on to `requests`, with the arguments that it expects.
 */
import type { RecordSource } from '@/editor/records/RecordSource'
import type { createProfileRequests, Profile } from '@/library/profiles/createProfileRequests'

type Requests<StoredProfile extends Profile> = ReturnType<typeof createProfileRequests<StoredProfile, object>>

/** Creates the source for authors or genres. A row of their lists is the record itself. */
export const createProfileSource = <StoredProfile extends Profile>(
  type: 'author' | 'genre',
  requests: Requests<StoredProfile>,
  emptyFields: Partial<StoredProfile>,
): RecordSource<StoredProfile, StoredProfile> => ({
  type,
  payloadField: type,
  sortingDirection: 'desc',
  getId: ({ _id }) => _id,
  getRecordOfRow: (row) => row,
  // Fields that `profile` lacks keep the value of the row. An undefined `profile` gives an
  // unchanged copy.
  replaceRecordOfRow: (row, profile) => ({ ...row, ...profile }),
  emptyFields,

  async search(parameters) {
    const found = (await requests.search(parameters)) as Record<string, unknown>
    const { total, rows } =
      type === 'author'
        ? { total: found.totalAuthors, rows: found.authors }
        : { total: found.totalGenres, rows: found.genres }
    return { total: Number(total), rows: rows as StoredProfile[] }
  },
  load: requests.fetchById,
  save: async (profile) => (await requests.save(profile)).data,
  clear: ({ _id = '' }) => requests.clear(_id),
  createReport: requests.createReport,
  generateAll: ({ name }) => requests.generateAll(name),
  generateField: ({ name }, field) => requests.generateField(name, field),
  generateQuestion: ({ name }, faq, index) => requests.generateQuestion(name, faq, index),
  images: {
    folder: `${type}-images`,
    async upload(id, file) {
      const form = new FormData()
      form.append('file', file)
      // For `author` the id is sent as `authorId`.
      form.append(`${type}Id`, id)
      return (await requests.uploadImage(form))?.imageName
    },
    remove: requests.deleteImage,
  },
})
