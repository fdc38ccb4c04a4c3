/** Procedures for live videos and the broadcasts to which they belong. */
import type { ProcedureTable } from '../backend';
import { forbidden, notFound } from '../http/errors';
import { detailOf, mayFilm, mayReadBroadcast, mayWatchLive, saveVideo, videoById, videoOf } from '../features/live/live-videos';
import { recordedFilm, stopVideo } from '../features/live/live.module';
import { ownAddress } from '../media/addresses';

/**
 * Ids beyond this number are left out of the answer without a refusal.
 */
const MOST_ASKED = 1_000;

export const procedures = {
  getIframeKey: async (_, { backend, caller }) => {
    if (!mayFilm(caller)) throw forbidden('Others go live');
    // What stands behind a "#" stays in the browser, so no server on the way sees the token.
    return ownAddress(`live/broadcaster#${await backend.accounts.videoToken(caller)}`);
  },
  // Adds the caller to those who have seen a broadcast. A second call finds him there and writes
  // nothing, so he is listed once.
  markAsWatch: async (params, { backend, caller }) => {
    const { database } = backend;
    const broadcast = database.collection('broadcasts').get(params.id);
    // Missing and not readable give the same refusal.
    if (!broadcast || !mayReadBroadcast(database, params.id, caller)) throw notFound();
    const watchersRef = (broadcast['watchersRef'] ?? []) as string[];
    if (watchersRef.includes(caller.userId)) return true;
    const seen = { ...broadcast, watchersRef: [...watchersRef, caller.userId] };
    await database.collection('broadcasts').put([seen], { isSilent: true });
    return true;
  },
  getBroadcastsDetailByIds: (params, { backend: { database }, caller }) => {
    const asked = params.ids.slice(0, MOST_ASKED).filter((id) => mayReadBroadcast(database, id, caller));
    // A broadcast without a video drops out, so the results can be fewer than the ids and do not
    // line up with them by position.
    return { results: asked.flatMap((id) => videoOf(database, id) ?? []).map(detailOf) };
  },
  getBroadcastDetailById: (params, { backend: { database }, caller }) => {
    // A caller who may not watch gets null, just as for a video that does not exist.
    const video = mayWatchLive(database, params.liveVideoId, caller) && videoById(database, params.liveVideoId);
    return video ? detailOf(video) : null;
  },
  getBroadcastDownloadLink: async (params, { backend, caller }) => {
    const video = mayReadBroadcast(backend.database, params.id, caller) && videoOf(backend.database, params.id);
    // The film is looked up only when the caller may read the broadcast and it has a video.
    const address = video && (await recordedFilm(backend, video));
    if (!address) throw notFound('There is no recording');
    return address;
  },
  // Ties a live video to its broadcast record. Both must belong to the caller, and the channel
  // must be that of the broadcast.
  patchBroadcastsExternal: async (params, { backend: { database }, caller }) => {
    const { channelId, liveVideoId, id } = params;
    const [video, broadcast] = [videoById(database, liveVideoId), database.collection('broadcasts').get(id)];
    const isOwn = video?.userRef === caller.userId && broadcast?.['userRef'] === caller.userId;
    if (!isOwn || broadcast['channelId'] !== channelId) throw forbidden('Whoever films it ties it to its record');
    const other = videoOf(database, id);
    // Nothing is tied twice. Repeating the same call gives true, while a video tied to another
    // record, or a record that has another video, gives false.
    if (video.type !== 'live' || video.broadcastRef || other) return video.broadcastRef === id;
    await saveVideo(database, { ...video, broadcastRef: id, title: `#${id} #${caller.userId}` });
    return true;
  },
  stopBroadcast: async (params, { backend, caller }) => {
    // A video that does not exist has no owner, so it is refused here too.
    if (videoById(backend.database, params.liveVideoId)?.userRef !== caller.userId) throw forbidden('Somebody else films it');
    await stopVideo(backend, params.liveVideoId);
    return true;
  },
} satisfies ProcedureTable;
