import type { ItemControlEvent, ItemControlEvents } from '@/editor/composers/ItemControlEvents'
import type { SyllabusEditInfo } from '@/editor/syllabus/SyllabusView'

/** Reports what an editor does with a syllabus. */
export type SyllabusInfoEvent =
  | ItemControlEvent
  | {
      type: typeof ItemControlEvents.UPDATE_SYLLABUS_INFO
      data: { syllabusEditInfo: SyllabusEditInfo }
    }
