import type { RecordSource } from '@/editor/records/RecordSource'
import type { createProfileRequests, Profile } from '@/library/profiles/createProfileRequests'

type Requests<Kept extends Profile> = ReturnType<typeof createProfileRequests<Kept, object>>

/** Authors and genres are listed as what they are, and known by their own id. */
export const createProfileSource = <Kept extends Profile>(
  kind: 'author' | 'genre',
  requests: Requests<Kept>,
  cleared: Partial<Kept>,
): RecordSource<Kept, Kept> => ({
  kind,
  field: kind,
  sortingDirection: 'desc',
  idOf: ({ _id }) => _id,
  readRow: (row) => row,
  writeRow: (row, record) => ({ ...row, ...record }),
  cleared,

  async search(parameters) {
    const found = (await requests.search(parameters)) as Record<string, unknown>
    const plural = `${kind}s`
    return {
      total: Number(found[kind === 'author' ? 'totalAuthors' : 'totalGenres']),
      rows: found[plural] as Kept[],
    }
  },
  load: requests.fetchById,
  persist: async (profile) => (await requests.save(profile)).data,
  clear: ({ _id = '' }) => requests.clear(_id),
  createReport: requests.createReport,
  generateAll: ({ name }) => requests.generateAll(name),
  generateField: ({ name }, field) => requests.generateField(name, field),
  generateQuestion: ({ name }, faq, index) => requests.generateQuestion(name, faq, index),
  pictures: {
    folder: `${kind}-images`,
    async upload(id, file) {
      const form = new FormData()
      form.append('file', file)
      form.append(`${kind}Id`, id)
      return (await requests.uploadImage(form))?.imageName
    },
    remove: requests.deleteImage,
  },
})
