/**
 * Sends one stream to one listener. Links go one way only, so the two sides never make offers at the same time, and people
 * who send nothing need no link. Used by calls and broadcasts.
 */

/** What both ends tell each other before they are connected. */
export type LinkSignal = { description: RTCSessionDescriptionInit } | { candidate: RTCIceCandidateInit };

/** The name of the error when a listener can't decode the stream. Another codec may help. */
export const NOT_UNDERSTOOD = 'RemoteDescriptionError';

export interface LinkOptions {
  /** Servers that help the two ends to connect across networks. */
  iceServers: RTCIceServer[];
  send(signal: LinkSignal): void;
  /** The connection is lost, and does not come back by itself. */
  onLost?(): void;
}

type Kind = 'audio' | 'video';
const KINDS: readonly Kind[] = ['audio', 'video'];

abstract class StreamLink {
  protected readonly connection: RTCPeerConnection;

  constructor(protected readonly options: LinkOptions) {
    const { iceServers, send, onLost } = options;
    this.connection = new RTCPeerConnection({ iceServers, bundlePolicy: 'max-bundle' });
    this.connection.onicecandidate = ({ candidate }) => candidate && send({ candidate: candidate.toJSON() });
    this.connection.onconnectionstatechange = () => this.connection.connectionState === 'failed' && onLost?.();
  }

  async take(signal: LinkSignal): Promise<void> {
    if (this.hasEnded) return;
    if ('candidate' in signal) await this.connection.addIceCandidate(signal.candidate);
    else {
      await this.connection.setRemoteDescription(signal.description).catch((error: unknown) => {
        throw Object.assign(new Error('The two ends find no common form', { cause: error }), { name: NOT_UNDERSTOOD });
      });
    }
  }

  end(): void {
    this.connection.close();
  }

  get isConnected(): boolean {
    return this.connection.connectionState === 'connected';
  }

  protected get hasEnded(): boolean {
    return this.connection.signalingState === 'closed';
  }
}

/** Keeps its connection when a camera is switched off and on again: only the track is replaced. */
export class OutgoingStream extends StreamLink {
  private readonly senders = new Map<Kind, RTCRtpSender>();
  private width = Infinity;
  private limiting = Promise.resolve();

  /** Whether the listener has answered. Offers and answers get lost while one of the two has no connection. */
  get isAnswered(): boolean {
    return this.connection.remoteDescription !== null;
  }

  async start(stream: MediaStream, codec?: string): Promise<void> {
    for (const kind of KINDS) {
      const track = trackOf(stream, kind);
      const transceiver = this.connection.addTransceiver(track ?? kind, { direction: 'sendonly', streams: [stream] });
      if (kind === 'video' && codec) preferCodec(transceiver, codec);
      this.senders.set(kind, transceiver.sender);
    }
    await this.connection.setLocalDescription();
    const { localDescription } = this.connection;
    if (localDescription) this.options.send({ description: localDescription.toJSON() as RTCSessionDescriptionInit });
  }

  async replace(kind: Kind, track: MediaStreamTrack | null): Promise<void> {
    if (this.hasEnded) return;
    await this.senders.get(kind)?.replaceTrack(track);
    await this.limitWidth(this.width);
  }

  /**
   * Reduces the picture for this listener: each listener needs an encoding of his own, so none gets a larger picture than he
   * shows.
   */
  limitWidth(width: number): Promise<void> {
    this.width = width;
    this.limiting = this.limiting.then(() => this.limit());
    return this.limiting;
  }

  private async limit(): Promise<void> {
    // Before the answer there is no encoding to limit.
    if (this.hasEnded || this.connection.signalingState !== 'stable' || !this.connection.remoteDescription) return;
    const sender = this.senders.get('video');
    const sent = sender?.track?.getSettings().width;
    const parameters = sender?.getParameters();
    if (!sender || !sent || !parameters?.encodings?.length) return;
    parameters.encodings[0].scaleResolutionDownBy = Math.max(1, sent / this.width);
    // Fails when the parameters were changed in between; that change limits the width as well.
    await sender.setParameters(parameters).catch(() => undefined);
  }

  override async take(signal: LinkSignal): Promise<void> {
    await super.take(signal);
    if ('description' in signal) await this.limitWidth(this.width);
  }
}

export class IncomingStream extends StreamLink {
  private readonly stream = new MediaStream();

  constructor(
    options: LinkOptions,
    private readonly onStream: (stream: MediaStream) => void,
  ) {
    super(options);
    this.connection.ontrack = ({ track }) => this.stream.addTrack(track);
  }

  override async take(signal: LinkSignal): Promise<void> {
    await super.take(signal);
    if (!('description' in signal) || this.hasEnded) return;
    await this.connection.setLocalDescription();
    const { localDescription } = this.connection;
    if (localDescription) this.options.send({ description: localDescription.toJSON() as RTCSessionDescriptionInit });
    // The stream is announced only now: showing it takes time, and no picture comes before the sender has this answer.
    if (!this.hasEnded) this.onStream(this.stream);
  }
}

export const trackOf = (stream: MediaStream, kind: Kind): MediaStreamTrack | undefined =>
  (kind === 'audio' ? stream.getAudioTracks() : stream.getVideoTracks())[0];

function preferCodec(transceiver: RTCRtpTransceiver, name: string): void {
  const codecs = RTCRtpReceiver.getCapabilities('video')?.codecs ?? [];
  const isWanted = ({ mimeType }: { mimeType: string }): boolean => mimeType.toUpperCase() === `VIDEO/${name}`;
  transceiver.setCodecPreferences([...codecs.filter(isWanted), ...codecs.filter((codec) => !isWanted(codec))]);
}
