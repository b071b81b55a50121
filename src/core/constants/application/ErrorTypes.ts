/**
 * The values of `type` in errors, and of `name` in a few. With them, a caller finds out what has happened, and whether
 * to tell the user.
 */
export const ErrorTypes = {
  // Requests to the server
  /** The server could not be reached, or it has responded with an error. */
  NETWORK_ERROR: 'networkError',
  /** The application has cancelled the request itself, or was in the background. */
  CANCEL_REQUEST: 'cancelRequest',
  /**
   * The server does not support the request (status 400 or 501), or the controller has no path in the configuration.
   */
  UNSUPPORTED_REST_REQUEST: 'unsupportedRestRequest',

  // Files of publications
  /** No file map of the publication could be read, neither on the device nor on the server. */
  READ_FILE_MAP_ERROR: 'readFileMapError',
  /** This version of the publication does not contain the file that should be read. */
  EMPTY_FILE_SOURCE: 'emptyFileSource',
  /** This version of the publication does not contain a file that should be downloaded. */
  INVALID_ASSET_VERSION_FILE: 'invalidAssetVersionFile',
  /** A download was cancelled. */
  CLEAR_QUEUE: 'clearQueue',
  /** The content of a file is damaged. */
  PARSE_ERROR: 'parseError',
  /** Files cannot be stored on this device. */
  FS_UNAVAILABLE: 'fsUnavailable',

  // The reader and the library
  /** The requested data does not exist, for example the publication of a link. */
  EMPTY_DATA: 'emptyData',
  /** The reader cannot show this type of publication. */
  UNSUPPORTED_TYPE: 'unsupportedType',
  /** The marks of an annotation are missing in the text. */
  ANNOTATION_RANGE_ERROR: 'annRangeError',
  /** No text is visible, so there is no reading area. */
  CANCEL_CALC_READING_AREA: 'cancelCalculateReadingAre',

  // Not used at present
  NO_PLUGIN: 'noPluginError',
  CANCEL_ACTION: 'cancelAction',
  MP_SCROLL_ERROR: 'managePublicationsScrollError',
} as const

export type ErrorType = (typeof ErrorTypes)[keyof typeof ErrorTypes]
