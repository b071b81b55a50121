import { PublicationTypes, type PublicationType } from '@/core/constants/publications/PublicationTypes'
import { RestClient } from '@/data/RestClient'
import { groupByLanguage } from '@/library/loading/groupByLanguage'
import { markAsRemote } from '@/library/loading/markAsRemote'
import type { RemoteLoader } from '@/library/loading/RemoteLoader'
import type { RawPublication } from '@/library/records/PublicationFields'

const everything = {
  filter: '',
  itemsCount: 0,
  language: '',
  contentType: '',
  categories: '',
  personalPublications: false,
  isEditor: false,
}

const types: (PublicationType | undefined)[] = [PublicationTypes.STUDY_GUIDE, PublicationTypes.SYLLABUS]

export const studyMaterialsLoader: RemoteLoader = {
  name: 'StudyGuideSyllabusRequest',
  async load() {
    const { data } = await RestClient.restRequest<{ rows?: RawPublication[] } | null>(
      'get',
      'Publications',
      'studyMaterials',
      everything,
    )
    const materials = (data?.rows ?? []).filter(({ type }) => types.includes(type))
    return { publicationsData: groupByLanguage(markAsRemote(materials)) }
  },
}
