/** Uploads pictures and other files that somebody has put into a record. They are kept in the record itself until it is saved. */

export type Send = (medium: unknown, isSubtitle?: boolean) => Promise<unknown>;

/** Uploads a file only once, also when it stands in several places. */
export function onlyOnce(send: Send): Send {
  const sent = new Map<unknown, Promise<unknown>>();
  return (medium, isSubtitle) => {
    const sending = sent.get(medium) ?? send(medium, isSubtitle);
    sent.set(medium, sending);
    return sending;
  };
}

const isMedium = (value: unknown): boolean => value instanceof Blob || (typeof value === 'string' && value.startsWith('data:'));

/** Replaces files in the record by their addresses, and subtitles by their records. After a failure, the uploaded ones stay replaced. */
export async function sendMedia(holder: object, send: Send): Promise<void> {
  const sendings: Promise<void>[] = [];
  const visit = (members: Record<string, unknown>, isSubtitle = false): void => {
    for (const [name, value] of Object.entries(members)) {
      const isOne = isSubtitle || name === 'subtitles';
      // Somebody may have chosen another picture meanwhile, or removed this one.
      const take = (stored: unknown): void => void (members[name] === value && (members[name] = stored));
      if (isMedium(value)) sendings.push(send(value, isOne).then(take));
      // `parentConditions` link fields to each other, which would lead round in circles.
      else if (value && typeof value === 'object' && name !== 'parentConditions') visit(value as Record<string, unknown>, isOne);
    }
  };
  visit(holder as Record<string, unknown>);
  const failed = (await Promise.allSettled(sendings)).find(({ status }) => status === 'rejected');
  if (failed) throw (failed as PromiseRejectedResult).reason;
}
