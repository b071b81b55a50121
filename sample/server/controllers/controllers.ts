import type { Controller } from '../rest/Controller'
import { AssessmentResults } from './AssessmentResults'
import { Authors } from './Authors'
import { BooksSeo } from './BooksSeo'
import { Compilations } from './Compilations'
import { CompilationsSharing } from './CompilationsSharing'
import { Contact } from './Contact'
import { ContentProvider } from './ContentProvider'
import { Couch } from './Couch'
import { Dict } from './Dict'
import { Genres } from './Genres'
import { GuestReading } from './GuestReading'
import { Info } from './Info'
import { LibrarySet } from './LibrarySet'
import { ManageEssayTask } from './ManageEssayTask'
import { ManageTests } from './ManageTests'
import { Materials } from './Materials'
import { Message } from './Message'
import { OAuth } from './OAuth'
import { Publications } from './Publications'
import { Session } from './Session'
import { StudyClass } from './StudyClass'
import { StudyCourses } from './StudyCourses'
import { StudyGuide } from './StudyGuide'
import { Subscribe } from './Subscribe'
import { UserActivityReport } from './UserActivityReport'
import { UserStudy } from './UserStudy'
import { UserSegmentationData } from './UserSegmentationData'
import { Users } from './Users'

/** The controllers for all requests below `/server/rest/`. */
export const controllers: Controller[] = [
  AssessmentResults,
  Authors,
  BooksSeo,
  Compilations,
  CompilationsSharing,
  Contact,
  ContentProvider,
  Couch,
  Dict,
  Genres,
  GuestReading,
  Info,
  LibrarySet,
  ManageEssayTask,
  ManageTests,
  Materials,
  Message,
  OAuth,
  Publications,
  Session,
  StudyClass,
  StudyCourses,
  StudyGuide,
  Subscribe,
  UserActivityReport,
  UserStudy,
  UserSegmentationData,
  Users,
]
