import { HighlightModes } from '@/core/constants/materials/HighlightModes'
import { ReadingThemes } from '@/core/constants/reader/ReadingThemes'
import { ScrollingModes } from '@/core/constants/reader/ScrollingModes'

/**
 * The setting groups and their default values, in the form that `GroupDefinition` describes. Only keys with `sync` are
 * synced with the user's other devices.
 *
 * The attributes `$localStorage`, `localStorage`, `$saveOnSet` and `$scope` have no effect: every change is stored in
 * local storage immediately. The keys inside `translationLanguage` have no effect either: its default value is null.
 */
export const SettingsDefinition = {
  LibraryFilteringSettings: {
    $localStorage: true,
    $saveOnSet: true,
    selectedLibraryLanguage: { $scope: 'Shared', $defaultValue: 'en' },
    selectedPublicationGroupName: { $scope: 'Local', $defaultValue: '' },
    selectedMode: { $scope: 'Local', $defaultValue: '' },
    selectedFilter: { $scope: 'Local', $defaultValue: { filter: '', timeStamp: 0 } },
  },
  TranslatorSettings: {
    localStorage: true,
    translationLanguage: {
      $localStorage: true,
      sync: true,
      language: { $defaultValue: 'es', sync: true },
      name: { $defaultValue: 'Spanish', sync: true },
    },
  },
  ReaderSettings: {
    $localStorage: true,
    $saveOnSet: true,
    // No font has these names. Until the user chooses a font, the reader uses that of the book's category, or the
    // first.
    fontName: { $scope: 'Shared', $defaultValue: 'gentiumplus' },
    'fontName.en': { $scope: 'Shared', $defaultValue: '' },
    'fontName.fa': { $scope: 'Shared', $defaultValue: 'helvetica' },
    'fontName.ar': { $scope: 'Shared', $defaultValue: 'helvetica' },
    fontSize: { $scope: 'Local' },
    readingThemeName: { $scope: 'Local', $defaultValue: ReadingThemes.LIGHT },
    materialCategoryName: { $scope: 'Shared', $defaultValue: 'default' },
    expandedMarginNotes: { $scope: 'Local', $defaultValue: false },
    googleTranslate: { $defaultValue: false, sync: true },
    dictionaryMode: { $defaultValue: true, sync: true },
    wikiMode: { $defaultValue: true, sync: true },
    dictionaryAutoOpen: { $defaultValue: true, sync: true },
    scrollingMode: { $defaultValue: ScrollingModes.EACH_PAGE, sync: true },
    highlightMode: { $defaultValue: HighlightModes.HIGHLIGHT, sync: true },
  },
  AudioSettings: {
    $localStorage: true,
    $saveOnSet: true,
    $scope: 'Local',
    defaultSpeed: { $defaultValue: 140 },
    minSpeed: { $defaultValue: 130 },
    maxSpeed: { $defaultValue: 250 },
  },
  LibraryParameters: {
    $localStorage: true,
    $saveOnSet: true,
    libraryLanguages: { $scope: 'Shared', $saveOnSet: true },
  },
}
