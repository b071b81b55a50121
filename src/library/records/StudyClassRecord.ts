/*
 * Selects the fields of a study class from a raw entry by name and hands them to the base
 * constructor as one object.
 */
import type { RawPublication } from '@/library/records/PublicationFields'
import { PublicationRecord } from '@/library/records/PublicationRecord'

/** A study course; its publication type is "StudyClass". */
export class StudyClassRecord extends PublicationRecord {
  constructor(source: RawPublication) {
    // The `id` in this object comes from `classId`, not from the entry's own `id`: with `id` "a"
    // and `classId` "k" it is "k", and without `classId` it is an empty string. The other fields,
    // except `type`, have no default, so a missing flag stays undefined and differs from false.
    super({
      assetsSource: source.assetsSource,
      allowDiscussions: source.allowDiscussions,
      allowSkipBooks: source.allowSkipBooks,
      classId: source.classId,
      classType: source.classType,
      cover: source.cover,
      description: source.description,
      expectedDailyWork: source.expectedDailyWork,
      expectedDuration: source.expectedDuration,
      id: source.classId ?? '',
      items: source.items,
      joinEndDate: source.joinEndDate,
      modifiedAt: source.modifiedAt,
      name: source.name,
      publicationId: source.publicationId,
      publicationType: source.publicationType,
      registeredAt: source.registeredAt,
      scheduledAt: source.scheduledAt,
      status: source.status,
      students: source.students,
      studyWeekDays: source.studyWeekDays,
      teachers: source.teachers,
      type: source.type ?? 'StudyClass',
    })
  }
}
