/** Facts about the running application. They are set once, while it starts. */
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
