/**
 * For calls between a store and a customer whose devices have no common video format with one codec: both move to another room with the
 * next codec. The store, which has called, leads; both tell each other in the side channel of the visit.
 */
import { SIDE_NOTIFICATION } from '@contract/waitlist';
import type { PubnubService } from '@core/services/chat/pubnub.service';
import type { VideoCodec } from '@core/ui/video-call.service';
import type { Subscription } from 'rxjs';

export interface CallSideNotification {
  /** The spelling is the one that other clients know. */
  type: 'unsupported_codec' | 'restart_negociation' | 'updated_room_name';
  params: { senderId: string; roomName?: string; codec?: VideoCodec };
}

export interface CallSide {
  userId: string;
  isCaller: boolean;
  /** Leaves the room without telling the user, since the call goes on in another one. */
  leave(): Promise<void>;
  /** Enters a room, or makes a new one if there is no name. Answers the name when that has worked. */
  enter(codec: VideoCodec, roomName?: string): Promise<string | undefined>;
  /** Called when no codec is left. */
  giveUp(): unknown;
}

const CODECS: readonly VideoCodec[] = ['H264', 'VP8'];
/** In milliseconds: without an answer by then, the other side may have left, or has not got the message. */
const ANSWER_MS = 15_000;

export class CodecChange {
  /** True while both sides are moving to another room. */
  isRunning = false;
  private codecs = [...CODECS];
  private readonly channel: string;
  private readonly listening: Subscription;
  private waiting?: ReturnType<typeof setTimeout>;

  constructor(
    visitId: string,
    private readonly pubnub: Pick<PubnubService, 'join' | 'publish'>,
    private readonly side: CallSide,
  ) {
    this.channel = visitId + SIDE_NOTIFICATION;
    this.listening = pubnub.join<CallSideNotification>(this.channel).subscribe((message) => void this.onMessage(message));
  }

  get codec(): VideoCodec {
    return this.codecs[0] ?? 'VP8';
  }

  /** Begins with the codec of the store, which knows what did not work before. */
  reset(codec: VideoCodec = 'H264'): void {
    clearTimeout(this.waiting);
    this.isRunning = false;
    this.codecs = CODECS.slice(CODECS.indexOf(codec));
  }

  stop(): void {
    clearTimeout(this.waiting);
    this.listening.unsubscribe();
  }

  async onError(): Promise<void> {
    if (this.isRunning) return;
    if (this.side.isCaller) this.say('restart_negociation');
    else await this.askForOther();
  }

  private async onMessage({ type, params }: CallSideNotification): Promise<void> {
    if (params.senderId === this.side.userId) return;
    if (type === 'updated_room_name') await this.follow(params);
    else if (this.isRunning) return;
    else if (type === 'unsupported_codec') await this.lead();
    else await this.askForOther();
  }

  private async askForOther(): Promise<void> {
    this.isRunning = true;
    await this.side.leave();
    this.say('unsupported_codec');
    this.waiting = setTimeout(() => {
      this.isRunning = false;
      this.side.giveUp();
    }, ANSWER_MS);
  }

  private async lead(): Promise<void> {
    if (!this.side.isCaller) return;
    if (this.codecs.length < 2) {
      this.side.giveUp();
      return;
    }
    this.isRunning = true;
    await this.side.leave();
    this.codecs.shift();
    const roomName = await this.side.enter(this.codec);
    this.isRunning = false;
    if (roomName) this.say('updated_room_name', { roomName, codec: this.codec });
  }

  private async follow({ roomName, codec = 'VP8' }: CallSideNotification['params']): Promise<void> {
    if (!roomName || this.side.isCaller) return;
    clearTimeout(this.waiting);
    if (!this.isRunning) await this.side.leave();
    this.codecs = CODECS.slice(CODECS.indexOf(codec));
    await this.side.enter(codec, roomName);
    this.isRunning = false;
  }

  private say(type: CallSideNotification['type'], params: Partial<CallSideNotification['params']> = {}): void {
    const message: CallSideNotification = { type, params: { senderId: this.side.userId, ...params } };
    this.pubnub.publish(this.channel, message);
  }
}
