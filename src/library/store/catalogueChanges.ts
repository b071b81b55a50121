import type { PublicationLibrary } from '@/library/catalogue/PublicationLibrary'
import type { PublicationFields, RawPublication } from '@/library/records/PublicationFields'
import type { PublicationRecord } from '@/library/records/PublicationRecord'
import type { CatalogueName } from '@/library/records/PublicationTableNames'
import { catalogueNames, type LibraryState } from '@/library/store/LibraryState'

/** Replaces a catalogue with a changed copy. Vue does not notice changes inside a catalogue. */
export function changeCatalogue(
  state: LibraryState,
  name: CatalogueName,
  edit: (copy: PublicationLibrary) => void,
): void {
  const copy = state.library[name].copy()
  edit(copy)
  state.library[name] = copy
}

/**
 * Changes the publication in each catalogue that contains it: a suggested book is also in the catalogue of books.
 * Returns whether any catalogue contains it.
 */
export function changePublication(
  state: LibraryState,
  id: string,
  edit: (publication: PublicationRecord) => RawPublication,
): boolean {
  let isFound = false
  for (const name of catalogueNames) {
    const publication = state.library[name].getById(id)
    if (!publication) continue
    isFound = true
    changeCatalogue(state, name, (copy) => copy.replacePublication(id, edit(publication)))
  }
  state.loadTracker.recordChange(id)
  return isFound
}

export const replacePublication = (state: LibraryState, id: string, publication: RawPublication): boolean =>
  changePublication(state, id, () => publication)

export function addPublication(state: LibraryState, name: CatalogueName, publication: RawPublication): void {
  changeCatalogue(state, name, (copy) => {
    const { id } = copy.addPublication(publication) ?? {}
    if (id) state.loadTracker.recordChange(id, 'added')
  })
}

export const setPublicationFields = (
  state: LibraryState,
  id: string,
  fields: Partial<PublicationFields>,
): boolean => changePublication(state, id, (publication) => publication.with(fields))
