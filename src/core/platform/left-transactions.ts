/**
 * When people leave a page, Safari keeps it for the way back, with its open transactions in the device's databases. These
 * would never end, and the next page of the client would wait for them. So they are cancelled when the page is left, as
 * other browsers do.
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
