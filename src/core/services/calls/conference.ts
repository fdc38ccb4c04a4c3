/**
 * What the client needs of a service for calls. `BrowserConference` does without any service; a hosted one can be put in its
 * place.
 */
import type { Observable } from 'rxjs';

/** The name of the error that people get when the call is full. */
export const CALL_FULL = 'CallFull';

/** How a person is shown to the others in the call. */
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

/** What a person sends at present. */
export interface SentMedia {
  audio: boolean;
  video: boolean;
  /** This person records the call. */
  isRecording?: boolean;
}

export interface Participant {
  /** The id of this stay in the call. A person who joins again gets another one. */
  id: string;
  info: ConferenceUserInfo;
  status: ParticipantStatus;
  /** The camera's stream comes first. */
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
  /** `isLost`: the person has lost the network and may be back soon. */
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
  /** Signs in at the service, where it needs that. */
  initializeToken?(token: string, refresh: () => Promise<string>): Promise<unknown>;
  readonly events$: Observable<ConferenceListenerEvent>;
  readonly conference: {
    create(alias: string, codec?: string): Conference;
    /** Answers what is sent. People without a camera, or who don't allow it, take part all the same. */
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
