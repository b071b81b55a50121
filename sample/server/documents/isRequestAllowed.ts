/** A request to the document server. */
export interface DocumentRequest {
  method: string
  /** The name of the database without the prefix of the server. */
  database: string
  /** The rest of the path, such as "_changes". Empty for the database itself. */
  operation: string
  /** The names of the query parameters. */
  queryParameters: readonly string[]
}

/** Operations that only read, although their method is POST. */
const readOperations = ['_all_docs', '_bulk_get', '_changes', '_revs_diff']

const isReadRequest = ({ method, operation }: DocumentRequest): boolean =>
  method === 'GET' ||
  method === 'HEAD' ||
  (method === 'POST' && (readOperations.includes(operation) || operation.startsWith('_design/')))

/** Whether a signed-in user may send this request. `classDatabases` are the databases of the user's study classes. */
export function isRequestAllowed(
  user: string,
  request: DocumentRequest,
  classDatabases: readonly string[],
): boolean {
  const { method, database, operation, queryParameters } = request
  // Filters and temporary views are functions that would run on the server.
  if (queryParameters.some((name) => /filter|map/.test(name)) || operation.startsWith('_temp_view'))
    return false
  const isOwnDatabase = database === `user_${user}` || database === `user_${user}_rw`
  if (isOwnDatabase) {
    const createsOrDeletesDatabase = operation === '' && ['PUT', 'DELETE'].includes(method)
    return !operation.startsWith('_design') && !createsOrDeletesDatabase
  }
  return (
    (['public', 'query'].includes(database) || classDatabases.includes(database)) && isReadRequest(request)
  )
}
