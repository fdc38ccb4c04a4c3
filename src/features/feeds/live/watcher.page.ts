/*
 * Shows somebody else's broadcast, starting from what the list knew and correcting it with what
 * the backend says. If the list calls it live, the player starts at once, while the record and the
 * video details are still loading. From there a live picture, a recording or a message fills the
 * page, and signals pass the result to the chat element. When a live video ends, it matters
 * whether a picture was ever seen: if so, the page says that it is over, otherwise it turns to the
 * recording.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, input, signal } from '@angular/core';
import type { LiveVideoDetail } from '@contract/live';
import { LivePlayer } from '@core/services/live/live-player';
import { type BroadcastAction, type BroadcastParams, BroadcastType } from '@design-system/chat/broadcast-params';
import '@design-system/chat/zux-broadcast-chat';
import type { Broadcast } from '@models/broadcast.model';
import type { Feed } from '@models/feed.model';
import { AppInputBarComponent } from '@shell/comments/input-bar.component';
import '@design-system/foundation/components/zux-icon-button';
import { filter, firstValueFrom, startWith, take } from 'rxjs';
import { BroadcastPage, broadcastPageStyles } from './broadcast.base';
import { STORY_ENDED } from './story-item';

/** The broadcast of another user: live with its comments, or recorded. */
@Component({
  selector: 'app-watcher-page',
  imports: [AppInputBarComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-broadcast-chat
      #view
      [messages]="talk()?.messages() ?? []"
      [broadcastParams]="params()"
      (sendText)="onSendText($event.detail)"
      (videoEnded)="onEnded()"
      (videoFailed)="onRecordingFailed()"
    >
      @if (isLive() && !isSilent()) {
        <app-input-bar slot="input-bar" [inputBarConfig]="composer()" />
      } @else if (isLive() && mayLike()) {
        <zux-icon-button slot="input-bar" icon="heart" color="light" text="SENDHEART" (click)="talk()?.sendHeart()" />
      }
    </zux-broadcast-chat>
  `,
  styles: `
    ${broadcastPageStyles} zux-broadcast-chat {
      background: #000;
    }
  `,
})
export class WatcherPageComponent extends BroadcastPage {
  readonly broadcast = input.required<Broadcast>();
  /** The post from which the broadcast was opened. */
  readonly feed = input<Feed>();
  /** Whether another broadcast follows this one. */
  readonly hasNext = input(false);

  protected readonly composer = computed(() =>
    this.inputConfig(this.mayLike() ? { icon: 'heart', text: 'SENDHEART', handler: () => this.talk()?.sendHeart() } : undefined),
  );
  /**
   * Undefined until open() has loaded it. Until then the author, the comments and the hearts
   * follow the broadcast that was passed in.
   */
  private readonly record = signal<Broadcast | undefined>(undefined);
  /** Whether the author has turned comments off. */
  protected readonly isSilent = computed(() => (this.record() ?? this.broadcast()).disableComments === true);
  /**
   * A missing flag counts as allowed; only an explicit true turns hearts off.
   */
  protected readonly mayLike = computed(() => (this.record() ?? this.broadcast()).disableLikes !== true);
  private readonly stream = signal<MediaStream | undefined>(undefined);
  private readonly videoSrc = signal<string | undefined>(undefined);
  private readonly isOver = signal(false);
  /**
   * Stays set after it is closed, and so also tells that a live picture was tried. open() relies
   * on this to leave the recording to onOver().
   */
  private player?: LivePlayer;
  /** Whether the live picture has been seen. If it ends before, the recording is shown instead. */
  private hasPicture = false;

  /** The author of a broadcast can download and delete it. */
  private readonly ownActions: BroadcastAction[] = [
    { actionType: 'icon', icon: 'download', text: 'DOWNLOAD', handler: () => this.onDownload() },
    { actionType: 'icon', icon: 'delete', text: 'DELETE', handler: () => this.onDelete() },
  ];

  protected readonly params = computed((): BroadcastParams => {
    // Takes the freshest source that has an author: the loaded record, then the broadcast passed
    // in, then the post.
    const user = this.record()?.user ?? this.broadcast().user ?? this.feed()?.user;
    const [stream, videoSrc] = [this.stream(), this.videoSrc()];
    return {
      user,
      title: this.titleOf(user),
      broadcastType: BroadcastType.watcher,
      closeHandler: () => this.leave(),
      isLive: this.isLive(),
      statusActions: this.badges(),
      stream,
      videoSrc,
      headerTopActions: videoSrc && user?._id === this.session.userId ? this.ownActions : [],
      isWaiting: !stream && !videoSrc && !this.isOver(),
      ...(this.isOver() && { broadcastStatus: { text: this.translate.get('BROADCASTISOVER') } }),
    };
  });

  override ngOnInit(): void {
    super.ngOnInit();
    const { _id, bambuserPayload } = this.broadcast();
    // Starts the live picture before anything else is loaded.
    if (bambuserPayload?.type === 'live') this.watch(bambuserPayload);
    void this.open(_id);
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.player?.close();
    this.talk()?.leave();
  }

  private async open(id: string): Promise<void> {
    // Keeps the error apart from the answers: after a failed request the answers are undefined,
    // while a broadcast that is gone still gives a list with an empty place.
    let failure: unknown;
    const answers = await Promise.all([
      firstValueFrom(this.broker.getById<Broadcast>('broadcasts', id)),
      this.broadcasts.getBroadcastDetail({ _id: id }),
    ]).catch((error: unknown) => void (failure = error));
    if (this.isDestroyed) return;
    const [record, detail] = answers ?? [];
    if (!record || !detail) {
      // The player may already be running on the word of an outdated list, so it is closed before
      // the message appears.
      this.player?.close();
      // Only null means that the backend has no such record. After a failed request it is
      // undefined, and the broadcast must not vanish from the lists.
      if (record === null) this.utils.broadcastDeleted$.emit({ _id: id });
      await (answers ? this.dialog.alert('BROADCAST', 'BROADCASTGONE') : this.utils.showGenericError(failure));
      return this.leave();
    }
    this.record.set(record);
    this.broadcasts.markAsWatch(id);
    // Lets the row of stories change its ring without loading again.
    this.feedUtils.broadcastWatched$.emit(record);
    const talk = this.openTalk(record, record.userRef ?? '');
    // A live video is joined and a recording only has its comments read. If the player was started
    // but the video is no longer live, neither branch acts, and the player's own end message
    // brings up the recording.
    if (detail.type === 'live') {
      this.watch(detail);
      talk.join();
    } else if (!this.player) void this.showRecording();
    await talk.read();
  }

  private watch({ id }: LiveVideoDetail): void {
    // Called from ngOnInit() and again from open(), so the second call must not start another
    // player.
    if (this.player) return;
    this.isLive.set(true);
    this.play(id);
    const isBlocked = () => this.realtime.lacksSocket() && !this.hasPicture;
    // Checks once immediately and again with each connection event, until the first time that the
    // socket is missing and no picture has come. After that it stops, so there is one dialog at
    // most.
    this.addSubscription(this.realtime.connected$.pipe(startWith(undefined), filter(isBlocked), take(1)), () => this.onBlocked());
  }

  private play(id: string): void {
    this.player = new LivePlayer(id, this.broadcasts.getPlace(), {
      onStream: (stream) => {
        // Decides in onOver() between the message and the recording, and keeps onBlocked() from
        // interrupting a picture that already runs without a socket.
        this.hasPicture = true;
        this.stream.set(stream);
      },
      onOver: () => this.onOver(),
      onBlocked: () => void this.offerToTryAgain(id),
    });
  }

  private async offerToTryAgain(id: string): Promise<void> {
    this.player?.close();
    const texts = { header: 'BROADCAST', message: 'BROADCASTBLOCKED', acceptText: 'RETRY', cancelText: 'CLOSE' };
    const isAgain = await this.dialog.confirm(texts);
    // The broadcast can end or the page can close while the question is open. The answer no longer
    // matters then, and a new player would be started for nothing.
    if (!this.isLive() || this.isDestroyed) return;
    if (isAgain) this.play(id);
    else await this.leave();
  }

  /** Where no socket gets through, the picture would never come. */
  private async onBlocked(): Promise<void> {
    if (!this.isLive() || this.isDestroyed) return;
    await this.dialog.alert('BROADCAST', 'BROADCASTBLOCKED');
    await this.leave();
  }

  /** When the broadcast has ended. A user who has not seen any live picture, because the list was old, gets the recording. */
  private onOver(): void {
    // Set before anything else, so that an answer still on its way in onEndNotice() finds the page
    // no longer live and does not run this again.
    this.isLive.set(false);
    this.stream.set(undefined);
    this.player?.close();
    this.talk()?.leave();
    this.feedUtils.broadcastUpsert$.emit(this.record() ?? this.broadcast());
    if (this.hasPicture) this.isOver.set(true);
    else void this.showRecording();
  }

  /** Asks the backend whether the broadcast has really ended: any viewer could send this message. */
  protected override onEndNotice(): void {
    const id = this.record()?._id;
    // Without the loaded record there is no id to ask about, and after the end there is nothing
    // left to check.
    if (!this.isLive() || !id) return;
    // The page must still be live when the answer comes, since the player may have reported the
    // end meanwhile. Missing details count as ended, but a failed request leaves the picture
    // running.
    void this.broadcasts.getBroadcastDetail({ _id: id }).then(
      (detail) => this.isLive() && detail?.type !== 'live' && this.onOver(),
      () => undefined,
    );
  }

  private async showRecording(): Promise<void> {
    try {
      this.videoSrc.set(await this.broadcasts.getBroadcastDownloadLink(this.broadcast()._id));
    } catch (error) {
      this.log.error('The recording of a broadcast is not there.', error);
      // A link that cannot be fetched leads to the same question as a video that cannot be played.
      await this.onRecordingFailed();
    }
  }

  protected async onRecordingFailed(): Promise<void> {
    // Removes the broken video and brings back the waiting state. It also makes a retry count as a
    // change, even if the same link is returned.
    this.videoSrc.set(undefined);
    if (this.isDestroyed) return;
    const isAgain = await this.dialog.confirm({
      header: 'BROADCAST',
      message: 'FETCHLIVEBROADCASTFAILED',
      acceptText: 'RETRY',
      cancelText: 'CLOSE',
    });
    // Each retry asks for a new link, and can end up here again for as long as the user wants to
    // go on.
    if (isAgain) await this.showRecording();
    else await this.leave();
  }

  protected onEnded(): void {
    // The role tells whoever opened the page to go on with the next story. Without a next one the
    // page stays open on the finished video.
    if (this.hasNext()) void this.modalElement?.dismiss(undefined, STORY_ENDED);
  }

  private async onDownload(): Promise<void> {
    const record = this.record();
    if (record) await this.download(record).catch((error: unknown) => this.utils.showGenericError(error));
  }

  private async onDelete(): Promise<void> {
    const item = this.record();
    if (!item) return;
    await this.utils.onUpdateEntity({
      item,
      collectionName: 'broadcasts',
      type: 'delete',
      actionCallback: () => this.leave(),
    });
  }
}
