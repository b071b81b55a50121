/** The one mutable record of the process, filled once while the application starts. */
export const AppEnvironment = {
  application: '',
  serverUrl: '',
  applicationUrl: '',
  applicationReaderUrl: '',
  applicationEditorUrl: '',
  systemLevelNamespace: '',
  applicationLevelNamespace: '',
  localRepositoryAvailable: false,
  localRepositoryType: '',
  localFileSystemAvailable: false,
  localFileSystemUrl: false as string | false,
}
