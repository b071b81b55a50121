import { PublicationTypes, type PublicationType } from '@/core/constants/publications/PublicationTypes'
import { RestClient } from '@/data/RestClient'
import { groupByLanguage } from '@/library/loading/groupByLanguage'
import { markAsRemote } from '@/library/loading/markAsRemote'
import type { RemoteLoader } from '@/library/loading/RemoteLoader'
import type { RawPublication } from '@/library/records/PublicationFields'

/** Requests the materials of all languages and categories. */
const queryForAll = {
  filter: '',
  itemsCount: 0,
  language: '',
  contentType: '',
  categories: '',
  personalPublications: false,
  isEditor: false,
}

const loadedTypes: (PublicationType | undefined)[] = [PublicationTypes.STUDY_GUIDE, PublicationTypes.SYLLABUS]

/** Loads study guides and syllabuses. */
export const studyMaterialsLoader: RemoteLoader = {
  name: 'StudyGuideSyllabusRequest',
  async load() {
    const { data } = await RestClient.restRequest<{ rows?: RawPublication[] } | null>(
      'get',
      'Publications',
      'studyMaterials',
      queryForAll,
    )
    const materials = (data?.rows ?? []).filter(({ type }) => loadedTypes.includes(type))
    return { publicationsData: groupByLanguage(markAsRemote(materials)) }
  },
}
