/** What a request to the document server asks for. */
export interface DocumentRequest {
  method: string
  /** The name of the database without the prefix of the deployment. */
  database: string
  /** What follows the name in the path, such as "_changes"; empty for the database itself. */
  operation: string
  /** The names of the query's fields. */
  fields?: readonly string[]
}

const readingPosts = ['_all_docs', '_bulk_get', '_changes', '_revs_diff']

const isReading = ({ method, operation }: DocumentRequest): boolean =>
  method === 'GET' ||
  method === 'HEAD' ||
  (method === 'POST' && (readingPosts.includes(operation) || operation.startsWith('_design/')))

/** Whether a signed-in user may do this. `courses` are the databases of the courses that the user takes part in. */
export function isRequestAllowed(
  user: string,
  request: DocumentRequest,
  courses: readonly string[],
): boolean {
  const { method, database, operation, fields = [] } = request
  const isOwn = database === `user_${user}` || database === `user_${user}_rw`
  // Functions run on the server: only those of its own views.
  if (fields.some((name) => /filter|map/.test(name)) || operation.startsWith('_temp_view')) return false
  if (isOwn)
    return !operation.startsWith('_design') && !(operation === '' && ['PUT', 'DELETE'].includes(method))
  return (['public', 'query'].includes(database) || courses.includes(database)) && isReading(request)
}
