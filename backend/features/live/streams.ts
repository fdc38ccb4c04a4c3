/**
 * Who films now, and who watches. Pictures go from browser to browser: the backend brings the two ends together, and ends a
 * video whose author has fallen silent, since a closed tab tells nobody.
 */
import type { LiveNews, LiveRequest } from '@contract/live';
import type { EntityBase } from '@contract/wire';
import { Readable } from 'node:stream';
import type { Backend, Caller } from '../../backend';
import { endRecording, removeRecording, startRecording, writePiece } from '../calls/recordings.module';
import { newId } from '../../database/ids';
import { Refusal, forbidden } from '../../http/errors';
import { fileAddress } from '../../media/addresses';
import { FileStore } from '../../media/file-store';
import { tellReaders } from '../news/readers';
import { inTurns } from '../../work/turns';
import { type LiveVideo, liveNow, mayFilm, mayWatchLive, saveVideo, videoById, videoOf } from './live-videos';
import { EVERY_COMPANY } from '../../database/companies';

/** A client that films says something more often than this, or it is gone. In a dead spot it gets a minute to come back. */
const SILENCE_MS = 60_000;
/** The longest video; the client itself ends it after 45 minutes. */
const LONGEST_MS = 46 * 60_000;
/** After this time a broadcast without a video is deleted: its video never came. */
const WITHOUT_VIDEO_MS = 60_000;
const RECENT_MS = 60 * 60_000;
const MOST_DEVICES = 6;
const LONGEST_NAME = 100;
const LARGEST_PICTURE = 200_000;
const PICTURE = /^data:image\/jpeg;base64,/;

/** One connection of somebody who films or watches. */
export interface Member {
  caller: Caller;
  send(news: LiveNews): void;
  films?: Stream;
  watches?: { stream: Stream; name: string };
}

interface Stream {
  id: string;
  author?: Member;
  heardAt: number;
  startedAt: number;
  watchers: Map<string, Member>;
}

export class Streams {
  private readonly streams = new Map<string, Stream>();
  private readonly ending = new Map<string, Promise<void>>();
  /** Broadcasts that wait for their video, and since when. */
  private readonly waiting = new Map<string, number>();
  private readonly files: FileStore;
  private isStarted = false;

  constructor(private readonly backend: Backend) {
    this.files = new FileStore(backend.settings.dataDir);
    backend.database.onChange('broadcasts', ({ before, after, by }) => {
      if (!before && after && by.userId) this.waiting.set(after._id, Date.now());
      if (before && !after) this.inBackground(this.remove(before));
    });
  }

  async take(member: Member, request: LiveRequest): Promise<void> {
    if ('ping' in request) member.send({ pong: true });
    else if ('start' in request) await this.start(member, request.preview);
    else if ('resume' in request) this.resume(member, String(request.resume));
    else if ('stop' in request) await this.end(member.films?.id);
    else if ('watch' in request) this.watch(member, String(request.watch), String(request.as), request.again === true);
    else if ('to' in request) member.films?.watchers.get(String(request.to))?.send({ signal: request.signal });
    else if (member.watches) {
      const { stream, name } = member.watches;
      stream.author?.send({ from: name, signal: request.signal });
    }
  }

  async takePiece(member: Member, bytes: Buffer): Promise<void> {
    const { films: stream, caller } = member;
    const video = stream && videoById(this.backend.database, stream.id);
    if (!video?.recordingRef) throw forbidden('Nothing is recorded');
    const size = await writePiece(this.backend, caller, video.recordingRef, bytes.readDoubleBE(0), bytes.subarray(8));
    member.send({ size });
  }

  hear({ films }: Member): void {
    if (films) films.heardAt = Date.now();
  }

  leave(member: Member): void {
    // The author may come back in a moment.
    if (member.films?.author === member) delete member.films.author;
    this.stopWatching(member);
  }

  /** Looks again whether somebody may watch, with the rights that he has now. */
  checkAgain(member: Member, caller: Caller): void {
    member.caller = caller;
    const { watches } = member;
    if (!watches || mayWatchLive(this.backend.database, watches.stream.id, caller)) return;
    this.stopWatching(member);
    member.send({ over: true });
  }

  private stopWatching(member: Member): void {
    const { watches } = member;
    delete member.watches;
    if (watches?.stream.watchers.get(watches.name) !== member) return;
    watches.stream.watchers.delete(watches.name);
    watches.stream.author?.send({ gone: watches.name });
  }

  /** Ends a video; its recording is complete afterwards. */
  async end(id: string | undefined): Promise<void> {
    if (!id) return;
    const ending = this.ending.get(id) ?? this.finish(id);
    this.ending.set(id, ending);
    await ending.finally(() => this.ending.delete(id));
  }

  /** Resolves when a video that is ending has ended; at once for all others. */
  async whenEnded(id: string): Promise<void> {
    await this.ending.get(id);
  }

  look(): void {
    const { database } = this.backend;
    const now = Date.now();
    if (!this.isStarted) {
      this.isStarted = true;
      // Videos from before the backend was away: whoever films comes back, or the video ends.
      for (const { _id } of liveNow(database)) if (!this.streams.has(_id)) this.streamOf(_id);
      // Recordings that the backend was completing when it ended.
      for (const { live } of database.collection('recordings').find({ isComplete: false }, EVERY_COMPANY)) {
        const video = videoById(database, String(live));
        if (video?.type === 'archived' && !this.ending.has(video._id)) this.inBackground(this.finishAgain(video));
      }
      for (const { _id, _ect } of database.collection('broadcasts').all()) {
        if (now - new Date(_ect as string | Date).getTime() < RECENT_MS) this.waiting.set(_id, now);
      }
    }
    for (const { id, heardAt, startedAt } of this.streams.values()) {
      if (now - heardAt > SILENCE_MS || now - startedAt > LONGEST_MS) this.inBackground(this.end(id));
    }
    for (const [id, since] of this.waiting) {
      if (videoOf(database, id)) this.waiting.delete(id);
      else if (now - since > WITHOUT_VIDEO_MS) {
        this.waiting.delete(id);
        this.inBackground(this.removeRecord('broadcasts', database.collection('broadcasts').get(id)));
      }
    }
  }

  private async start(member: Member, preview?: string): Promise<void> {
    const { backend } = this;
    const { caller } = member;
    if (!mayFilm(caller)) throw forbidden('Others go live');
    if (member.films) return;
    const id = newId();
    // Set before anything is awaited: a second request makes no second video.
    const stream = (member.films = this.streamOf(id, member));
    const recordingRef = await startRecording(backend, caller, { live: id });
    const video: LiveVideo = {
      _id: id,
      _tenantRef: caller.tenantId,
      userRef: caller.userId,
      type: 'live',
      title: '',
      recordingRef,
      preview: await this.keepPicture(caller, preview),
    };
    await saveVideo(backend.database, video);
    stream.heardAt = Date.now();
    member.send({ started: id, token: await backend.accounts.videoToken(caller) });
  }

  private resume(member: Member, id: string): void {
    const video = videoById(this.backend.database, id);
    if (video?.type !== 'live' || video.userRef !== member.caller.userId || this.ending.has(id)) {
      member.send({ over: true });
      return;
    }
    const stream = this.streamOf(id, member);
    stream.author = member;
    member.films = stream;
    stream.heardAt = Date.now();
    for (const watcher of stream.watchers.keys()) member.send({ watcher });
  }

  private watch(member: Member, id: string, as: string, again: boolean): void {
    const { database } = this.backend;
    const mayWatch = mayWatchLive(database, id, member.caller);
    if (!mayWatch || videoById(database, id)?.type !== 'live' || this.ending.has(id)) {
      member.send({ over: true });
      return;
    }
    const stream = this.streamOf(id);
    // The name begins with the user's id, so that nobody takes the place of somebody else.
    const name = `${member.caller.userId} ${as.slice(0, LONGEST_NAME)}`;
    // One connection watches one video, and nobody watches on more than `MOST_DEVICES`.
    if (member.watches && member.watches.name !== name) this.stopWatching(member);
    const own = [...stream.watchers].filter(([known, { caller }]) => known !== name && caller.userId === member.caller.userId);
    for (const [, oldest] of own.slice(0, Math.max(0, own.length + 1 - MOST_DEVICES))) {
      this.stopWatching(oldest);
      oldest.send({ over: true });
    }
    stream.watchers.set(name, member);
    member.watches = { stream, name };
    stream.author?.send({ watcher: name, again });
  }

  private streamOf(id: string, author?: Member): Stream {
    const now = Date.now();
    const stream = this.streams.get(id) ?? { id, author, heardAt: now, startedAt: now, watchers: new Map<string, Member>() };
    this.streams.set(id, stream);
    return stream;
  }

  private async finishAgain(video: LiveVideo): Promise<void> {
    await saveVideo(this.backend.database, { ...video, type: 'live' });
    await this.end(video._id);
  }

  private async finish(id: string): Promise<void> {
    const { backend } = this;
    const { database, accounts } = backend;
    const stream = this.streams.get(id);
    const video = videoById(database, id);
    this.streams.delete(id);
    if (stream?.author) delete stream.author.films;
    for (const member of [stream?.author, ...(stream?.watchers.values() ?? [])]) member?.send({ over: true });
    if (video?.type !== 'live') return;
    await saveVideo(database, { ...video, type: 'archived' });
    if (video.broadcastRef) this.tellReaders(video.broadcastRef, 'ended');
    const author = accounts.callerOfUser(video.userRef, video._tenantRef);
    const isRecorded = author && video.recordingRef && (await endRecording(backend, author, video.recordingRef));
    const { broadcastRef } = videoById(database, id) ?? {};
    if (isRecorded && broadcastRef) return;
    // A broadcast without a recording tells nothing, and nobody finds a recording without a broadcast.
    await this.removeRecord('broadcasts', database.collection('broadcasts').get(broadcastRef ?? ''));
    await database.collection('livevideos').delete([id]);
    if (isRecorded) await removeRecording(backend, video.recordingRef!);
  }

  /** Removes what belongs to a deleted broadcast: its video and its posts. */
  private async remove(broadcast: EntityBase): Promise<void> {
    const { backend } = this;
    const { database } = backend;
    this.waiting.delete(broadcast._id);
    const video = videoOf(database, broadcast._id);
    if (video) {
      await this.end(video._id);
      await database.collection('livevideos').delete([video._id]);
      if (video.recordingRef) await removeRecording(backend, video.recordingRef);
    }
    this.tellReaders(broadcast._id, 'delete');
    for (const post of database.collection('feeds').find({ broadcastRef: broadcast._id }, broadcast._tenantRef))
      await this.removeRecord('feeds', post);
    // The author may have the news open on another device, too.
    const gone = { action: 'delete', broadcastRef: broadcast._id };
    backend.realtime.publish(String(broadcast._tenantRef), `feeds_${String(broadcast['userRef'])}`, gone);
  }

  /** Tells the readers of the posts that the broadcast is no longer live, or gone. */
  private tellReaders(broadcastRef: string, action: 'ended' | 'delete'): void {
    const { database } = this.backend;
    const tenantId = database.collection('broadcasts').get(broadcastRef)?._tenantRef;
    for (const post of database.collection('feeds').find({ broadcastRef }, tenantId))
      this.inBackground(inTurns(tellReaders(this.backend, post, { action, broadcastRef })));
  }

  /** Deletes the record as its author would, so that all that belongs to it goes, too. */
  private async removeRecord(collectionName: string, record: EntityBase | undefined): Promise<void> {
    const author = record && this.backend.accounts.callerOfUser(String(record['userRef']), record._tenantRef);
    if (author) await this.backend.records.delete(author, collectionName, [record._id]);
    else if (record) await this.backend.database.collection(collectionName).delete([record._id]);
  }

  private async keepPicture({ tenantId }: Caller, picture?: string): Promise<string | undefined> {
    if (typeof picture !== 'string' || picture.length > LARGEST_PICTURE || !PICTURE.test(picture)) return undefined;
    const bytes = Buffer.from(picture.replace(PICTURE, ''), 'base64');
    const { name } = await this.files.keep(tenantId, Readable.from([bytes]), 'live.jpg');
    return fileAddress(tenantId, name);
  }

  private inBackground(work: Promise<unknown>): void {
    work.catch((error: unknown) => {
      if (!(error instanceof Refusal)) this.backend.app.log.error(error);
    });
  }
}
