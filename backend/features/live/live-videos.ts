/** Live videos as the backend keeps them: each belongs to a broadcast, whose readers watch it. */
import type { LiveVideoDetail } from '@contract/live';
import { hasPermission } from '@contract/permissions';
import type { EntityBase } from '@contract/wire';
import type { Caller, Database } from '../../backend';
import { readTest } from '../../rights/rights';
import { EVERY_COMPANY } from '../../database/companies';

export interface LiveVideo extends EntityBase {
  userRef: string;
  type: LiveVideoDetail['type'];
  title: string;
  preview?: string;
  broadcastRef?: string;
  /** The recording of the broadcast, or the address of a video that is stored already. */
  recordingRef?: string;
  address?: string;
}

const videosOf = (database: Database) => database.collection('livevideos');

export const videoById = (database: Database, id: string): LiveVideo | undefined => videosOf(database).get(id) as LiveVideo;

/** The video of a broadcast, which has one at most. */
export const videoOf = (database: Database, broadcastRef: string): LiveVideo | undefined =>
  videosOf(database).find({ broadcastRef }, EVERY_COMPANY)[0] as LiveVideo | undefined;

export const liveNow = (database: Database): LiveVideo[] =>
  videosOf(database).find({ type: 'live' }, EVERY_COMPANY) as LiveVideo[];

export async function saveVideo(database: Database, video: LiveVideo): Promise<void> {
  await videosOf(database).put([video]);
}

export function detailOf({ _id, type, title, preview }: LiveVideo): LiveVideoDetail {
  return { id: _id, type, title, ...(preview && { preview }) };
}

export const mayFilm = ({ isAdmin, roles, link }: Caller): boolean => !link && (isAdmin || hasPermission(roles, 'canBroadcast'));

export function mayReadBroadcast(database: Database, id: string, caller: Caller): boolean {
  const broadcast = database.collection('broadcasts').get(id);
  return broadcast !== undefined && readTest(database, caller, 'broadcasts')(broadcast);
}

/** Whether somebody may watch a video. Before it belongs to a broadcast, only its author may. */
export function mayWatchLive(database: Database, id: string, caller: Caller): boolean {
  const video = videoById(database, id);
  if (!video || video._tenantRef !== caller.tenantId) return false;
  return video.userRef === caller.userId || mayReadBroadcast(database, video.broadcastRef ?? '', caller);
}
