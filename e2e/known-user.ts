/** Runs in the page before the client: nothing is explained or offered to somebody who knows it already. */
export function knowUser(token: string): void {
  // Frames with views of outside services have no storage.
  if (window !== window.top) return;
  const { _id: userId } = JSON.parse(atob(token.split('.')[1]!.replace(/-/g, '+').replace(/_/g, '/'))) as { _id: string };
  localStorage.setItem('walkthrough.seen', JSON.stringify([userId]));
  localStorage.setItem('sync.dates', JSON.stringify({ userId, asked: new Date() }));
}
