import { ClientConfig } from '@/core/configuration/ClientConfig'
import { ReadingFonts } from '@/core/configuration/ReadingFonts'
import { RestPaths } from '@/core/configuration/RestPaths'
import { SettingsDefinition } from '@/core/configuration/SettingsDefinition'

/**
 * The configuration of the application. The last entry adds the values of this deployment, which replace the others.
 * Some values are not used at present.
 */
export const BuiltInConfiguration = {
  target: 'web',
  environmentPrefix: 'development',
  environmentSuffix: 'development',

  defaultLanguage: 'en',
  supportedLanguages: ['en', 'ru', 'fr', 'it', 'es', 'pt', 'de', 'ar', 'fa'],
  supportedLanguageNames: {
    en: 'English',
    ru: 'Русский',
    fr: 'Français',
    it: 'Italiano',
    es: 'Español',
    pt: 'Português',
    de: 'Deutsch',
    ar: 'اللغة العربية الفصحى',
    fa: 'فارسى',
  } as Record<string, string>,
  /** Text-to-speech for selected words. */
  polly: { enabled: true, supportedLanguages: ['en'], maxWordNumber: 2 },

  showDifficulty: true,
  readerIsEqualToStudent: false,
  recentItems: { limit: 4 },
  errorMessages: { sendEmailNotAllowed: 'Send email not allowed' } as Record<string, string>,
  /** By the name of the application: values that replace the others. */
  applicationSpecificConfigs: { searcher: { fonts: { customs: [] } } },
  daysOfWeek: ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday'],
  /** The answers from which new users choose when they are asked about themselves. Ages are in years. */
  userSegmentationData: {
    ageRanges: { range1: [0, 12], range2: [12, 18], range3: [18, 200] },
    roles: { student: 'Student', teacher: 'Teacher', parent: 'Parent' },
  },
  compilations: {
    sharingUrlTemplate: '##serverUrl##/audio/##branch##-##brand##/##shareId##/##shareId##.json',
  },
  studyProjectConfig: {
    membershipStatus: {
      unknown: 'Unknown',
      requested: 'Requested',
      accepted: 'Accepted',
      declined: 'Declined',
      blocked: 'Blocked',
    },
    studyClassStatus: { active: 'Active', cancelled: 'Cancelled' },
    classTeacherActionTypeEnum: {
      classWasCreatedByTeacher: 'ClassWasCreatedByTeacher',
      teacherWasAddedToClass: 'TeacherWasAddedToClass',
      teacherWasRemovedFromClass: 'TeacherWasRemovedFromClass',
    },
  },
  fonts: { customs: ReadingFonts },

  EpubConfig: RestPaths,
  SettingsDefinition,
  ...ClientConfig,
}

export type Configuration = typeof BuiltInConfiguration
