/**
 * Cancels what a page is doing with its databases when the user leaves it. Safari keeps such a page in memory, for its
 * button "Back", and with it the transactions that are running and the databases that are being created. They would
 * then never be finished, and the next page of the application would wait for them, without books or the user's notes.
 * Other browsers finish or cancel them themselves.
 *
 * If something was cancelled, the application starts again when the user returns. PouchDB does not notice that a read
 * operation was aborted: it would wait for the result for ever, and so would all later changes of the same document.
 */
export function releaseDatabasesOnLeave(reloadPage = (): void => location.reload()): void {
  const isWebKit = navigator.vendor.startsWith('Apple')
  if (!isWebKit) return
  const transactions = new Set<IDBTransaction>()
  const openings = new Set<IDBOpenDBRequest>()
  let isKeptInMemory = false
  let wasInterrupted = false

  // All databases are watched here, because the libraries that open them don't tell what is running.
  const { transaction: startTransaction } = IDBDatabase.prototype
  IDBDatabase.prototype.transaction = function (...options) {
    if (isKeptInMemory) throw new DOMException('The user has left the page', 'InvalidStateError')
    const transaction = startTransaction.apply(this, options)
    transactions.add(transaction)
    for (const name of ['complete', 'abort']) {
      transaction.addEventListener(name, () => transactions.delete(transaction))
    }
    return transaction
  }
  const { open } = IDBFactory.prototype
  IDBFactory.prototype.open = function (...options) {
    const opening = open.apply(this, options)
    openings.add(opening)
    for (const name of ['success', 'error']) {
      opening.addEventListener(name, () => openings.delete(opening))
    }
    return opening
  }

  window.addEventListener('pagehide', ({ persisted }) => {
    isKeptInMemory = persisted
    if (!persisted) return
    wasInterrupted = transactions.size + openings.size > 0
    transactions.forEach(abort)
    openings.forEach(cancelOpening)
  })
  window.addEventListener('pageshow', () => {
    isKeptInMemory = false
    if (wasInterrupted) reloadPage()
  })
}

function abort(transaction: IDBTransaction): void {
  try {
    transaction.abort()
  } catch {
    // The transaction has just ended.
  }
}

function cancelOpening(opening: IDBOpenDBRequest): void {
  // Safari cancels it itself if it has not begun yet.
  if (opening.readyState === 'pending') return
  if (opening.transaction) abort(opening.transaction)
  // If it is too late to abort the creation, the database stays blocked until it is closed.
  opening.result.close()
}
