/**
 * Aborts the database transactions of a page that the user leaves. Safari keeps such a page in memory, for its button
 * "Back", and the transactions with it. They would then never end, and the next page of the application could not read
 * the user's notes. Other browsers end the transactions themselves.
 */
export function releaseDatabasesOnLeave(): void {
  const isWebKit = navigator.vendor.startsWith('Apple')
  if (!isWebKit) return
  const running = new Set<IDBTransaction>()
  let isKeptInMemory = false

  // All databases are watched here, because the libraries that open them don't tell which transactions are running.
  const { transaction: startTransaction } = IDBDatabase.prototype
  IDBDatabase.prototype.transaction = function (...options) {
    if (isKeptInMemory) throw new DOMException('The user has left the page', 'InvalidStateError')
    const transaction = startTransaction.apply(this, options)
    running.add(transaction)
    for (const name of ['complete', 'abort']) {
      transaction.addEventListener(name, () => running.delete(transaction))
    }
    return transaction
  }

  window.addEventListener('pagehide', ({ persisted }) => {
    isKeptInMemory = persisted
    if (!persisted) return
    for (const transaction of running) {
      try {
        transaction.abort()
      } catch {
        // The transaction has just ended.
      }
    }
  })
  window.addEventListener('pageshow', () => (isKeptInMemory = false))
}
