/** Runs in the page before the client: marks the walkthrough as seen and the question about data on this device as asked. */
export function knowUser(token: string): void {
  // The frames of outside services have no storage.
  if (window !== window.top) return;
  const { _id: userId } = JSON.parse(atob(token.split('.')[1]!.replace(/-/g, '+').replace(/_/g, '/'))) as { _id: string };
  localStorage.setItem('walkthrough.seen', JSON.stringify([userId]));
  localStorage.setItem('sync.dates', JSON.stringify({ userId, asked: new Date() }));
}
