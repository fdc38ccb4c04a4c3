/** What the client needs of whatever connects a call. `BrowserConference` does without a service; a hosted one fits here, too. */
import type { Observable } from 'rxjs';

/** The name of the error of whoever finds no place any more. */
export const CALL_FULL = 'CallFull';

/** As everybody in the call sees somebody. */
export interface ConferenceUserInfo {
  /** The user's id. */
  externalId: string;
  name: string;
  avatarUrl?: string;
}

export type StreamType = 'Camera' | 'ScreenShare';
export type ConferenceStream = MediaStream & { type: StreamType };

export enum ParticipantStatus {
  CONNECTING = 'Connecting',
  CONNECTED = 'Connected',
  LEFT = 'Left',
}

/** What somebody sends of himself. */
export interface SentMedia {
  audio: boolean;
  video: boolean;
  /** He records the call. */
  isRecording?: boolean;
}

export interface Participant {
  /** Of this stay in the call. */
  id: string;
  info: ConferenceUserInfo;
  status: ParticipantStatus;
  /** The camera first. */
  streams: ConferenceStream[];
  media: SentMedia;
}

export interface Conference {
  alias: string;
  participants: Map<string, Participant>;
  codec?: string;
}

export interface CallMediaConstraints {
  audio: boolean;
  video: false | { width: { ideal: number }; height: { ideal: number } };
}

export interface ConferenceListenerEvent {
  type: string;
  response?: Participant | Error;
  /** `isLost`: he has no network, and may be back soon. */
  extraOptions?: { type?: StreamType; isLost?: boolean };
}

export interface JoinOptions {
  constraints: CallMediaConstraints;
  simulcast: boolean;
  user: ConferenceUserInfo;
  /** Ids of those who are called. */
  called?: string[];
}

export interface ConferenceClient {
  /** For a service that wants to know who comes. */
  initializeToken?(token: string, refresh: () => Promise<string>): Promise<unknown>;
  readonly events$: Observable<ConferenceListenerEvent>;
  readonly conference: {
    create(alias: string, codec?: string): Conference;
    /** Answers what is sent: who has no camera, or does not allow it, takes part all the same. */
    join(conference: Conference, options: JoinOptions): Promise<SentMedia>;
    invite(conference: Conference, users: ConferenceUserInfo[]): Promise<void>;
    leave(): Promise<void>;
    startVideo(): Promise<void>;
    stopVideo(): Promise<void>;
    startAudio(): Promise<void>;
    stopAudio(): Promise<void>;
    selectDevice(kind: 'audio' | 'video', deviceId: string): Promise<void>;
    startScreenShare(): Promise<void>;
    stopScreenShare(): Promise<void>;
    startRecording(): Promise<void>;
    /** False when nothing was recorded. */
    stopRecording(): Promise<boolean>;
  };
}
