/**
 * Facts about the running application. `ContextService` sets its name and the URLs of the reader and the editor.
 * Nothing reads them at present.
 */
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
