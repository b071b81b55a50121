import { BookmarksController } from '@/data/controllers/BookmarksController'
import { Compilations } from '@/data/controllers/Compilations'
import { ContentProvider } from '@/data/controllers/ContentProvider'
import { FavouritePublications } from '@/data/controllers/FavouritePublications'
import { Materials } from '@/data/controllers/Materials'
import { NotesHashtagsController } from '@/data/controllers/NotesHashtagsController'
import type { OfflineHandler } from '@/data/controllers/OfflineHandler'
import { StudyClass } from '@/data/controllers/StudyClass'
import { StudyCourse } from '@/data/controllers/StudyCourse'
import { SuggestionsProgress } from '@/data/controllers/SuggestionsProgress'
import { UserProgress } from '@/data/controllers/UserProgress'
import { UserPublication } from '@/data/controllers/UserPublication'
import { UserSettingsController } from '@/data/controllers/UserSettingsController'

type Method = 'GET' | 'POST' | 'DELETE'

/** The requests that the device can answer, by controller, method and action. All others are sent to the server. */
export const OfflineControllerTable: Record<
  string,
  Partial<Record<Method, Record<string, OfflineHandler>>>
> = {
  BookmarksController: {
    POST: { set: BookmarksController.set },
    DELETE: { deleteBookmark: BookmarksController.deleteBookmark },
  },
  ContentProvider: { GET: { init: ContentProvider.init } },
  Materials: { POST: { update: Materials.update } },
  NotesHashtagsController: { POST: { set: NotesHashtagsController.set } },
  UserSettingsController: {
    GET: { get: UserSettingsController.get },
    POST: { set: UserSettingsController.set },
  },
  StudyClass: {
    GET: { searchstudyclasses: StudyClass.searchstudyclasses, info: StudyClass.info },
    POST: { persist: StudyClass.persist, cancelstudyclass: StudyClass.cancelstudyclass },
  },
  StudyCourse: { GET: { getStudyCourses: StudyCourse.getStudyCourses } },
  SuggestionsProgress: { GET: { suggestionsProgress: SuggestionsProgress.suggestionsProgress } },
  UserPublication: {
    GET: { getRecentBooks: UserPublication.getRecentBooks },
    POST: { update: UserPublication.update, remove: UserPublication.remove },
  },
  Compilations: {
    GET: {
      getCompilationById: Compilations.getCompilationById,
      getAllCompilations: Compilations.getAllCompilations,
      getSelectionsByIds: Compilations.getSelectionsByIds,
    },
    POST: {
      persistCompilation: Compilations.persistCompilation,
      persistSelection: Compilations.persistSelection,
      appendSelection: Compilations.appendSelection,
      removeCompilation: Compilations.removeCompilation,
      removeSelection: Compilations.removeSelection,
      copyCompilation: Compilations.copyCompilation,
      moveSelectionDown: Compilations.moveSelectionDown,
      moveSelectionUp: Compilations.moveSelectionUp,
      changeDefaultCompilation: Compilations.changeDefaultCompilation,
      changeCompilationCover: Compilations.changeCompilationCover,
      editSectionTitle: Compilations.editSectionTitle,
    },
  },
  UserProgress: {
    GET: {
      getProgress: UserProgress.getProgress,
      libraryProgress: UserProgress.libraryProgress,
      userActivity: UserProgress.userActivity,
    },
    POST: {
      saveProgress: UserProgress.saveProgress,
      resetBookProgress: UserProgress.resetBookProgress,
      updateActivitySettings: UserProgress.updateActivitySettings,
    },
  },
  FavouritePublications: {
    GET: { getFavouritePublications: FavouritePublications.getFavouritePublications },
    POST: {
      addPublicationToFavourites: FavouritePublications.addPublicationToFavourites,
      removePublicationFromFavourites: FavouritePublications.removePublicationFromFavourites,
    },
  },
}

export function findOfflineHandler(
  method = 'GET',
  controller: string,
  action = '',
): OfflineHandler | undefined {
  const handlers = OfflineControllerTable[controller]?.[method.toUpperCase() as Method]
  // Without `hasOwn`, an action such as "toString" would find a function that every object has.
  return handlers && Object.hasOwn(handlers, action) ? handlers[action] : undefined
}
