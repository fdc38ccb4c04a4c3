/**
 * Safari puts a page that people leave aside for the way back, with all that it was reading and writing in the device's
 * databases. That would never end, and the next page of the client would wait for it for ever. So it is given up when the
 * page is left, as other browsers do.
 */
import { isAppleEngine } from './runtime';

let running: Set<IDBTransaction> | undefined;

/** To be called before a database is opened. It also follows the transactions of libraries. */
export function endTransactionsWhenLeft(): void {
  if (running || !isAppleEngine()) return;
  const open = (running = new Set<IDBTransaction>());
  const { prototype } = IDBDatabase;
  const begin = prototype.transaction;
  prototype.transaction = function (this: IDBDatabase, ...given) {
    const transaction = begin.apply(this, given);
    open.add(transaction);
    for (const end of ['complete', 'abort']) transaction.addEventListener(end, () => open.delete(transaction));
    return transaction;
  };
  addEventListener('pagehide', ({ persisted }) => {
    if (persisted) for (const transaction of open) giveUp(transaction);
  });
}

function giveUp(transaction: IDBTransaction): void {
  try {
    transaction.abort();
  } catch {
    // It is ending already.
  }
}
