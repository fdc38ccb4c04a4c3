/** Pictures and other files that somebody has put into a record wait there until it is saved: then they get addresses. */

export type Send = (medium: unknown, isSubtitle?: boolean) => Promise<unknown>;

/** A medium that stands in several places is one file. */
export function onlyOnce(send: Send): Send {
  const sent = new Map<unknown, Promise<unknown>>();
  return (medium, isSubtitle) => {
    const sending = sent.get(medium) ?? send(medium, isSubtitle);
    sent.set(medium, sending);
    return sending;
  };
}

const isMedium = (value: unknown): boolean => value instanceof Blob || (typeof value === 'string' && value.startsWith('data:'));

/** Puts addresses in the places of the media, and records in those of subtitles. After a failure those that were sent have theirs already. */
export async function sendMedia(holder: object, send: Send): Promise<void> {
  const sendings: Promise<void>[] = [];
  const visit = (members: Record<string, unknown>, isSubtitle = false): void => {
    for (const [name, value] of Object.entries(members)) {
      const isOne = isSubtitle || name === 'subtitles';
      if (isMedium(value)) sendings.push(send(value, isOne).then((stored) => void (members[name] = stored)));
      // The links between fields run in circles.
      else if (value && typeof value === 'object' && name !== 'parentConditions') visit(value as Record<string, unknown>, isOne);
    }
  };
  visit(holder as Record<string, unknown>);
  const failed = (await Promise.allSettled(sendings)).find(({ status }) => status === 'rejected');
  if (failed) throw (failed as PromiseRejectedResult).reason;
}
