/** Calls without a service between the people: the browsers connect to each other. */
import { Injectable, inject } from '@angular/core';
import { recordingRoutes } from '@contract/calls';
import { ProceduresService } from '@core/data/procedures.service';
import { RequestService } from '@core/data/request.service';
import { settings } from '@core/platform/settings';
import { Subject, defer, firstValueFrom, from, merge } from 'rxjs';
import { ConfigService } from '../config.service';
import { LogService } from '../log.service';
import { RealtimeService } from '../realtime.service';
import { CallRecorder, type RecordedSource } from './call-recorder';
import { CallRoom, type RoomServices } from './call-room';
import {
  CALL_FULL,
  type CallMediaConstraints,
  type Conference,
  type ConferenceClient,
  type ConferenceListenerEvent,
  type ConferenceStream,
  type JoinOptions,
  type Participant,
  type SentMedia,
} from './conference';
import { RecordingUpload } from './recording-upload';
import { trackOf } from './stream-link';

type Kind = 'audio' | 'video';

/** Wider pictures would only be reduced before they are sent. */
const MOST_WIDE = 1280;

/** The user's present call, with all that has to end with it. */
interface Stay {
  name: string;
  room: CallRoom;
  camera: ConferenceStream;
  /** The devices that the user has chosen, by their ids. */
  chosen: Partial<Record<Kind, string>>;
  screen?: ConferenceStream;
  recording?: { id: Promise<string>; recorder: CallRecorder; upload: RecordingUpload };
}

@Injectable({ providedIn: 'root' })
export class BrowserConference implements ConferenceClient {
  private readonly news$ = new Subject<ConferenceListenerEvent>();
  /** A new subscriber first gets the people who are in the call already. */
  readonly events$ = defer(() => merge(from(this.everybody()), this.news$));

  private readonly realtime = inject(RealtimeService);
  private readonly procedures = inject(ProceduresService);
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);
  private readonly log = inject(LogService);
  private stay?: Stay;
  /**
   * Each join and each leave sets a new object. An earlier join that still waits for the camera's permission compares it, and
   * stops when it has changed.
   */
  private run = {};

  readonly conference: ConferenceClient['conference'] = {
    create: (alias, codec) => ({ alias, codec, participants: new Map() }),
    join: (conference, options) => this.join(conference, options),
    // People who are called learn of it by the notification.
    invite: () => Promise.resolve(),
    leave: () => this.leave(),
    startVideo: () => this.switchOn('video'),
    stopVideo: () => this.switchOff('video'),
    startAudio: () => this.switchOn('audio'),
    stopAudio: () => this.switchOff('audio'),
    selectDevice: (kind, deviceId) => this.select(kind, deviceId),
    startScreenShare: () => this.startScreenShare(),
    stopScreenShare: () => Promise.resolve(this.stopScreenShare()),
    startRecording: () => this.startRecording(),
    stopRecording: () => this.stopRecording(),
  };

  constructor() {
    // Closing or reloading the page leaves the call.
    addEventListener('pagehide', () => void this.leave());
  }

  private async join(conference: Conference, { constraints, user, called }: JoinOptions): Promise<SentMedia> {
    await this.leave();
    const run = (this.run = {});
    const { alias, codec } = conference;
    const opening = openDevices(constraints);
    try {
      const isOpen = await firstValueFrom(this.procedures.call('callEnter', { room: alias, users: called }));
      if (!isOpen) throw Object.assign(new Error('This call is full'), { name: CALL_FULL });
      if (run !== this.run) throw new Error('Somebody has left before he was in');
      const services: RoomServices = {
        realtime: this.realtime,
        iceServers: settings.iceServers,
        tell: (event) => this.tell(conference, event),
        onReplaced: () => this.onReplaced(room),
        log: (error) => this.log.error('A stream of a call is not connected.', error),
      };
      const room = new CallRoom(alias, user, { audio: false, video: false }, services, codec);
      const stay: Stay = { name: alias, room, camera: Object.assign(new MediaStream(), { type: 'Camera' as const }), chosen: {} };
      this.stay = stay;
      // The user sees the others before his own camera is on.
      room.enter();
      const devices = await opening;
      if (stay !== this.stay) throw new Error('Somebody has left before his camera was on');
      for (const track of devices.getTracks()) {
        // The user has switched this device on by hand in the meantime.
        if (trackOf(stay.camera, track.kind as Kind)) track.stop();
        else this.add(stay, track);
      }
      room.send(stay.camera);
      room.tellMedia({ audio: Boolean(trackOf(stay.camera, 'audio')), video: Boolean(trackOf(stay.camera, 'video')) });
      return room.me.media;
    } catch (error) {
      void opening.then(endStream);
      throw error;
    }
  }

  private everybody(): ConferenceListenerEvent[] {
    const { room } = this.stay ?? {};
    return room ? [room.me, ...room.participants].map((response) => ({ type: 'participantUpdated', response })) : [];
  }

  private tell(conference: Conference, event: ConferenceListenerEvent): void {
    conference.participants = new Map((this.stay?.room.participants ?? []).map((person) => [person.id, person]));
    this.news$.next(event);
  }

  private onReplaced(room: CallRoom): void {
    void this.leave();
    this.news$.next({ type: 'left', response: room.me });
  }

  private async leave(): Promise<void> {
    const { stay } = this;
    this.run = {};
    this.stay = undefined;
    if (!stay) return;
    const saving = this.saveRecording(stay);
    endStream(stay.camera);
    if (stay.screen) endStream(stay.screen);
    stay.room.leave();
    await saving;
  }

  // Camera and microphone

  /** Opens the camera or microphone, as it is released whenever it is switched off. With `deviceId` it changes to another one. */
  private async switchOn(kind: Kind, deviceId?: string): Promise<void> {
    const { stay } = this;
    if (!stay) throw new Error('There is no call');
    // Many cameras can be opened only once at a time, so the present one is released first.
    if (deviceId && kind === 'video') trackOf(stay.camera, kind)?.stop();
    const open = (device?: string) => {
      const chosen = device ? { deviceId: { exact: device } } : {};
      const picture = { ...chosen, width: { ideal: MOST_WIDE } };
      return navigator.mediaDevices.getUserMedia(kind === 'video' ? { video: picture } : { audio: device ? chosen : true });
    };
    const before = stay.chosen[kind];
    // The device that was chosen before may have been unplugged.
    const stream = await (!deviceId && before ? open(before).catch(() => open()) : open(deviceId));
    const track = trackOf(stream, kind);
    if (!track) return;
    if (stay !== this.stay) return track.stop();
    if (deviceId) stay.chosen[kind] = deviceId;
    this.drop(stay.camera, kind);
    this.add(stay, track);
    await stay.room.replace(kind, track);
    stay.room.tellMedia({ [kind]: true });
  }

  private add(stay: Stay, track: MediaStreamTrack): void {
    const kind = track.kind as Kind;
    stay.camera.addTrack(track);
    // The device was unplugged, or is no longer allowed. Another one goes on, or everybody sees that it is off.
    track.onended = () => {
      if (stay !== this.stay || trackOf(stay.camera, kind) !== track) return;
      delete stay.chosen[kind];
      void this.switchOn(kind).catch(() => this.switchOff(kind));
    };
  }

  /** Changes the device. While the camera or microphone is off, the choice is only noted, so that a muted user is not heard. */
  private async select(kind: Kind, deviceId: string): Promise<void> {
    const { stay } = this;
    if (!stay || trackOf(stay.camera, kind)) return this.switchOn(kind, deviceId);
    stay.chosen[kind] = deviceId;
  }

  private async switchOff(kind: Kind): Promise<void> {
    const { stay } = this;
    if (!stay) return;
    this.drop(stay.camera, kind);
    stay.room.tellMedia({ [kind]: false });
    await stay.room.replace(kind, null);
  }

  private drop(stream: MediaStream, kind: Kind): void {
    const track = trackOf(stream, kind);
    track?.stop();
    if (track) stream.removeTrack(track);
  }

  // The screen

  private async startScreenShare(): Promise<void> {
    const { stay } = this;
    if (!stay || stay.screen) return;
    const shared = await navigator.mediaDevices.getDisplayMedia({ video: true, audio: true });
    const screen = Object.assign(shared, { type: 'ScreenShare' as const });
    if (stay !== this.stay) return endStream(screen);
    stay.screen = screen;
    // The browser has its own button that ends the sharing.
    trackOf(screen, 'video')?.addEventListener('ended', () => this.stopScreenShare());
    stay.room.send(screen);
  }

  private stopScreenShare(): void {
    const { stay } = this;
    if (!stay?.screen) return;
    endStream(stay.screen);
    stay.screen = undefined;
    stay.room.stop('ScreenShare');
  }

  // The recording

  private async startRecording(): Promise<void> {
    const { stay } = this;
    if (!stay || stay.recording) throw new Error('There is nothing to record');
    const id = firstValueFrom(this.procedures.call('callRecordingStart', { room: stay.name }));
    const upload = new RecordingUpload({
      send: async (piece, start) => this.sendPiece(await id, piece, start),
      onRefused: () => void this.onRecordingLost(stay),
    });
    const recorder = new CallRecorder(
      () => sourcesOf(stay.room),
      (piece) => upload.add(piece),
    );
    const recording = (stay.recording = { id, recorder, upload });
    // Everybody in the call is told before the recording begins.
    stay.room.tellMedia({ isRecording: true });
    try {
      await id;
      if (stay.recording === recording) await recorder.start();
    } catch (error) {
      if (stay.recording === recording) await this.saveRecording(stay);
      throw error;
    }
  }

  private async sendPiece(id: string, piece: Blob, start: number): Promise<boolean> {
    const path = recordingRoutes.piece.path.replace(':id', id).replace(':start', String(start));
    const headers = this.rq.buildFetchHeaders({ contentType: piece.type.split(';')[0] });
    const { ok, status } = await fetch(this.config.serverUrl + path, { method: 'POST', body: piece, headers });
    if (status >= 500) throw new Error('The backend does not answer');
    return ok;
  }

  private async stopRecording(): Promise<boolean> {
    return this.stay ? this.saveRecording(this.stay) : false;
  }

  private async saveRecording(stay: Stay): Promise<boolean> {
    const { recording } = stay;
    if (!recording) return false;
    stay.recording = undefined;
    if (stay === this.stay) stay.room.tellMedia({ isRecording: false });
    await recording.recorder.stop();
    await recording.upload.complete();
    try {
      return await firstValueFrom(this.procedures.call('callRecordingEnd', { id: await recording.id }));
    } catch (error) {
      this.log.error('The end of a recording is not known; the backend finds it by itself.', error);
      return false;
    }
  }

  private async onRecordingLost(stay: Stay): Promise<void> {
    const { recording } = stay;
    if (!recording) return;
    stay.recording = undefined;
    await recording.recorder.stop();
    if (stay !== this.stay) return;
    stay.room.tellMedia({ isRecording: false });
    this.news$.next({ type: 'error', response: Object.assign(new Error('Recording lost'), { name: 'RecordingError' }) });
  }
}

/** Opens the devices that the user has and allows. When one of the two fails, the other is used alone. */
async function openDevices({ audio, video }: CallMediaConstraints): Promise<MediaStream> {
  const picture = video && { width: { ideal: Math.min(video.width.ideal, MOST_WIDE) } };
  if (!audio && !picture) return new MediaStream();
  const open = (request: MediaStreamConstraints) => navigator.mediaDevices.getUserMedia(request);
  try {
    return await open({ audio, video: picture });
  } catch {
    const parts = [audio ? { audio } : undefined, picture ? { video: picture } : undefined].filter((part) => part !== undefined);
    const opened = parts.length > 1 ? await Promise.allSettled(parts.map(open)) : [];
    return new MediaStream(opened.flatMap((part) => (part.status === 'fulfilled' ? part.value.getTracks() : [])));
  }
}

function sourcesOf({ me, participants }: CallRoom): RecordedSource[] {
  const sourceOf = ({ info, media }: Participant, stream: ConferenceStream): RecordedSource => ({
    stream,
    name: info.name,
    isMain: stream.type === 'ScreenShare',
    hasPicture: stream.type === 'ScreenShare' || media.video,
  });
  return [me, ...participants].flatMap((person) => person.streams.map((stream) => sourceOf(person, stream)));
}

function endStream(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}
