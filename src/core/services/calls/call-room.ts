/** Who is in a call: everybody sends his streams to everybody, and they find each other by signals in the call's channel. */
import { CALL_CHANNEL } from '@contract/calls';
import { generateUniqueId } from '@helpers/ids';
import { Subscription } from 'rxjs';
import type { RealtimeService } from '../realtime.service';
import {
  type ConferenceListenerEvent,
  type ConferenceStream,
  type ConferenceUserInfo,
  type Participant,
  ParticipantStatus,
  type SentMedia,
  type StreamType,
} from './conference';
import { IncomingStream, type LinkSignal, NOT_UNDERSTOOD, OutgoingStream } from './stream-link';

type News =
  /**
   * `isBack`: the sender had taken the other for gone, so all streams have to be connected anew. `isAgain`: the sender was in
   * the call before, and had no connection for a while.
   */
  | {
      kind: 'hello' | 'here';
      info: ConferenceUserInfo;
      media: SentMedia;
      sends: StreamType[];
      isBack?: boolean;
      isAgain?: boolean;
    }
  | { kind: 'media'; media: SentMedia }
  | { kind: 'sent' | 'received'; link: string; type: StreamType; signal: LinkSignal }
  | { kind: 'stopped'; type: StreamType }
  | { kind: 'bye' };
/** The server vouches for `sender_id`. `from` and `to` are ids of a stay in the call, as one user may join several times. */
type Signal = News & { sender_id: string; from: string; to?: string };

interface Other {
  participant: Participant;
  outgoing: Map<StreamType, { id: string; link: OutgoingStream }>;
  incoming: Map<StreamType, { id: string; link: IncomingStream }>;
}

export interface RoomServices {
  realtime: Pick<RealtimeService, 'listen' | 'presence' | 'publish' | 'connected$'>;
  iceServers: RTCIceServer[];
  tell(event: ConferenceListenerEvent): void;
  /** The user has joined with another device, which takes part from now on. */
  onReplaced(): void;
  log(error: unknown): void;
}

const WIDTHS: Record<StreamType, number> = { Camera: 1280, ScreenShare: 1920 };
/** With this many people, everybody sends small pictures. */
const MANY = 4;
const SMALL_WIDTH = 640;

export class CallRoom {
  readonly me: Participant;
  private readonly others = new Map<string, Other>();
  private readonly givenUp = new Set<string>();
  private readonly subscriptions = new Subscription();

  constructor(
    private readonly name: string,
    info: ConferenceUserInfo,
    media: SentMedia,
    private readonly services: RoomServices,
    private readonly codec?: string,
  ) {
    this.me = { id: generateUniqueId(), info, media, status: ParticipantStatus.CONNECTED, streams: [] };
  }

  get participants(): Participant[] {
    return [...this.others.values()].map(({ participant }) => participant);
  }

  enter(): void {
    const { realtime } = this.services;
    const channel = CALL_CHANNEL + this.name;
    this.subscriptions.add(realtime.listen(channel).subscribe(({ message }) => this.onSignal(message as Signal)));
    this.subscriptions.add(
      realtime.presence(channel).subscribe((event) => {
        if (event.action === 'leave' || event.action === 'timeout') this.onGone(event.uuid, event.action === 'timeout');
      }),
    );
    this.subscriptions.add(realtime.connected$.subscribe(() => this.greet(true)));
    this.greet();
  }

  leave(): void {
    this.say({ kind: 'bye' });
    this.subscriptions.unsubscribe();
    for (const other of this.others.values()) endLinks(other);
    this.others.clear();
  }

  tellMedia(change: Partial<SentMedia>): void {
    this.me.media = { ...this.me.media, ...change };
    this.say({ kind: 'media', media: this.me.media });
    this.services.tell({ type: 'streamUpdated', response: this.me });
  }

  send(stream: ConferenceStream): void {
    this.me.streams.push(stream);
    for (const other of this.others.values()) this.open(other, stream);
    this.services.tell({ type: 'streamAdded', response: this.me, extraOptions: { type: stream.type } });
  }

  stop(type: StreamType): void {
    this.me.streams = this.me.streams.filter((stream) => stream.type !== type);
    for (const { outgoing } of this.others.values()) {
      outgoing.get(type)?.link.end();
      outgoing.delete(type);
    }
    this.say({ kind: 'stopped', type });
    this.services.tell({ type: 'streamRemoved', response: this.me, extraOptions: { type } });
  }

  /** Replaces the track of the user's own camera or microphone. */
  async replace(kind: 'audio' | 'video', track: MediaStreamTrack | null): Promise<void> {
    const links = [...this.others.values()].flatMap(({ outgoing }) => outgoing.get('Camera')?.link ?? []);
    await Promise.all(links.map((link) => link.replace(kind, track)));
  }

  private greet(isAgain = false): void {
    this.say({ kind: 'hello', ...this.ownState(), isAgain });
  }

  /** Everything that others have to know of the user. It is sent whole, as the channel keeps no messages for those who were away. */
  private ownState() {
    const { info, media, streams } = this.me;
    return { info, media, sends: streams.map(({ type }) => type) };
  }

  private say(news: News, to?: string): void {
    const signal: Signal = { ...news, sender_id: this.me.info.externalId, from: this.me.id, ...(to && { to }) };
    this.services.realtime.publish(CALL_CHANNEL + this.name, signal);
  }

  private onSignal(signal: Signal): void {
    const { from, to, sender_id: userId } = signal;
    if (from === this.me.id || (to && to !== this.me.id)) return;
    const other = this.others.get(from);
    if (other && other.participant.info.externalId !== userId) return;
    if (signal.kind === 'hello' || signal.kind === 'here') return this.meet(signal);
    if (!other) return;
    const { participant } = other;
    if (signal.kind === 'sent') {
      this.receive(other, signal.link, signal.type, signal.signal);
    } else if (signal.kind === 'received') {
      const sent = other.outgoing.get(signal.type);
      if (sent?.id === signal.link) this.attempt(sent.link.take(signal.signal));
    } else if (signal.kind === 'media') {
      participant.media = signal.media;
      this.services.tell({ type: 'streamUpdated', response: participant });
    } else if (signal.kind === 'stopped') {
      this.forget(other, signal.type);
    } else {
      this.remove(from);
    }
  }

  private meet(greeting: Extract<Signal, { info: unknown }>): void {
    const { kind, from, sender_id: userId, info, media, isAgain } = greeting;
    if (userId === this.me.info.externalId) {
      // The user has gone on here while his other device had no connection. That one gives way.
      if (isAgain) this.say({ kind: 'hello', ...this.ownState() }, from);
      else if (kind === 'hello') this.services.onReplaced();
      return;
    }
    const known = this.others.get(from);
    const former = [...this.others].find(([, { participant }]) => participant.info.externalId === userId)?.[0];
    // He has gone on at another device, to which this one gives way at once.
    if (isAgain && !known && former) return;
    if (kind === 'hello') this.say({ kind: 'here', ...this.ownState(), isBack: this.givenUp.delete(from) }, from);
    if (known) return this.meetAgain(known, greeting);
    // The same user with another id has changed the device or loaded the page anew. The others get no message that he has
    // left.
    if (former) this.remove(former, true);
    const status = ParticipantStatus.CONNECTING;
    const participant: Participant = { id: from, info: { ...info, externalId: userId }, media, status, streams: [] };
    const other: Other = { participant, outgoing: new Map(), incoming: new Map() };
    this.others.set(from, other);
    this.services.tell({ type: 'participantUpdated', response: participant });
    for (const stream of this.me.streams) this.open(other, stream);
    this.fitPictures();
  }

  /** Greets somebody who is known already: one of the two was offline for a moment and has missed changes of the other. */
  private meetAgain(other: Other, { media, sends, isBack }: Extract<Signal, { info: unknown }>): void {
    other.participant.media = media;
    for (const type of [...other.incoming.keys()]) if (!sends.includes(type)) this.forget(other, type);
    for (const stream of this.me.streams) {
      if (isBack || !other.outgoing.get(stream.type)?.link.isAnswered) this.open(other, stream);
    }
    this.services.tell({ type: 'streamUpdated', response: other.participant });
  }

  private open(other: Other, stream: ConferenceStream): void {
    const { id: to } = other.participant;
    const { type } = stream;
    const id = generateUniqueId();
    other.outgoing.get(type)?.link.end();
    const link = new OutgoingStream({
      iceServers: this.services.iceServers,
      send: (signal) => this.say({ kind: 'sent', link: id, type, signal }, to),
      onLost: () => {
        if (this.others.get(to) === other && other.outgoing.get(type)?.id === id) this.open(other, stream);
      },
    });
    other.outgoing.set(type, { id, link });
    this.attempt(link.limitWidth(this.widthOf(type)));
    this.attempt(link.start(stream, this.codec));
  }

  private receive(other: Other, id: string, type: StreamType, signal: LinkSignal): void {
    const { participant } = other;
    let received = other.incoming.get(type);
    if (received?.id !== id) {
      // A late signal of a stream that was replaced since.
      if (!('description' in signal)) return;
      received?.link.end();
      const send = (answer: LinkSignal): void => this.say({ kind: 'received', link: id, type, signal: answer }, participant.id);
      const link = new IncomingStream({ iceServers: this.services.iceServers, send }, (media) => {
        if (other.incoming.get(type)?.link !== link) return;
        const rest = participant.streams.filter((stream) => stream.type !== type);
        const stream = Object.assign(media, { type });
        participant.streams = type === 'Camera' ? [stream, ...rest] : [...rest, stream];
        participant.status = ParticipantStatus.CONNECTED;
        this.services.tell({ type: 'streamAdded', response: participant, extraOptions: { type } });
      });
      received = { id, link };
      other.incoming.set(type, received);
    }
    this.attempt(received.link.take(signal));
  }

  private forget({ participant, incoming }: Other, type: StreamType): void {
    incoming.get(type)?.link.end();
    incoming.delete(type);
    participant.streams = participant.streams.filter((stream) => stream.type !== type);
    this.services.tell({ type: 'streamRemoved', response: participant, extraOptions: { type } });
  }

  /** Somebody is gone without having said so, for example because his network broke. */
  private onGone(userId: string, isLost: boolean): void {
    for (const [id, { participant }] of this.others) {
      if (participant.info.externalId !== userId) continue;
      this.givenUp.add(id);
      this.remove(id, false, isLost);
    }
  }

  private remove(id: string, isReplaced = false, isLost = false): void {
    const other = this.others.get(id);
    if (!other) return;
    const { participant } = other;
    if (participant.streams.some(({ type }) => type === 'ScreenShare')) this.forget(other, 'ScreenShare');
    endLinks(other);
    this.others.delete(id);
    participant.status = ParticipantStatus.LEFT;
    if (!isReplaced) this.services.tell({ type: 'participantLeft', response: participant, extraOptions: { isLost } });
    this.fitPictures();
  }

  private fitPictures(): void {
    for (const { outgoing } of this.others.values())
      for (const [type, { link }] of outgoing) this.attempt(link.limitWidth(this.widthOf(type)));
  }

  private widthOf(type: StreamType): number {
    return type === 'Camera' && this.others.size + 1 >= MANY ? SMALL_WIDTH : WIDTHS[type];
  }

  private attempt(work: Promise<unknown>): void {
    work.catch((error: unknown) => {
      this.services.log(error);
      if (error instanceof Error && error.name === NOT_UNDERSTOOD) this.services.tell({ type: 'error', response: error });
    });
  }
}

function endLinks({ outgoing, incoming }: Other): void {
  for (const { link } of [...outgoing.values(), ...incoming.values()]) link.end();
}
