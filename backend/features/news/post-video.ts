import { areEqual, textsIn } from '../../query/values';
import type { Change, Database } from '../../backend';
import { withReaders } from '../../rights/readers';

/** When the post that tells of a live video gets other readers, these can watch it, and nobody else. */
export async function followWithVideo(database: Database, { before, after, by }: Change): Promise<void> {
  if (!before || !after || after['validated'] === false || areEqual(before['group'], after['group'])) return;
  const videos = database.collection('broadcasts');
  const video = videos.get(String(after['broadcastRef']));
  // Nobody opens the video of somebody else by a post that names it.
  if (!video?.['userRef'] || video['userRef'] !== after['userRef'] || video._tenantRef !== after._tenantRef) return;
  const group = textsIn(after['group']);
  await videos.put([{ ...withReaders(video, textsIn(video['group']), group), group }], { ...by, operation: 'copy' });
}
