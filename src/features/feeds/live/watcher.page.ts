import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, input, signal } from '@angular/core';
import type { LiveVideoDetail } from '@contract/live.procedures';
import { LivePlayer } from '@core/services/live/live-player';
import { type BroadcastAction, type BroadcastParams, BroadcastType } from '@design-system/chat/broadcast-params';
import '@design-system/chat/zux-broadcast-chat';
import type { Broadcast } from '@models/broadcast.model';
import type { Feed } from '@models/feed.model';
import { AppInputBarComponent } from '@shell/comments/input-bar.component';
import { firstValueFrom } from 'rxjs';
import { BroadcastPage, broadcastPageStyles } from './broadcast.base';
import { STORY_ENDED } from './story-item';

/** Somebody else's broadcast: live with its comments, or later as it was recorded. */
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
        <app-input-bar slot="input-bar" [inputBarConfig]="composer" />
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
  /** From which it was opened. */
  readonly feed = input<Feed>();
  /** One of several that are watched one after the other. */
  readonly hasNext = input(false);

  protected readonly composer = this.inputConfig('heart', 'SENDHEART', () => this.talk()?.sendHeart());
  private readonly record = signal<Broadcast | undefined>(undefined);
  /** Its maker wants no words of those who watch. */
  protected readonly isSilent = computed(() => (this.record() ?? this.broadcast()).disableComments === true);
  private readonly stream = signal<MediaStream | undefined>(undefined);
  private readonly videoSrc = signal<string | undefined>(undefined);
  private readonly isOver = signal(false);
  private player?: LivePlayer;
  /** While the live picture is looked for, nobody looks for the recording. */
  private hasPicture = false;

  /** Whoever has filmed it keeps it, or takes it away. */
  private readonly ownActions: BroadcastAction[] = [
    { actionType: 'icon', icon: 'download', text: 'DOWNLOAD', handler: () => this.onDownload() },
    { actionType: 'icon', icon: 'delete', text: 'DELETE', handler: () => this.onDelete() },
  ];

  protected readonly params = computed((): BroadcastParams => {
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
    // The picture first: everything else may come a moment later.
    if (bambuserPayload?.type === 'live') this.watch(bambuserPayload);
    void this.open(_id);
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.player?.close();
    this.talk()?.leave();
  }

  private async open(id: string): Promise<void> {
    const [record, detail] = await Promise.all([
      firstValueFrom(this.broker.getById<Broadcast>('broadcasts', id)).catch(() => undefined),
      this.broadcasts.getBroadcastDetail({ _id: id }).catch(() => undefined),
    ]);
    if (this.isDestroyed) return;
    if (!record || !detail) {
      this.player?.close();
      if (record === null) this.utils.broadcastDeleted$.emit({ _id: id });
      await this.dialog.alert('BROADCAST', record === undefined ? 'NOTSENTOFFLINE' : 'BROADCASTGONE');
      return this.leave();
    }
    this.record.set(record);
    this.broadcasts.markAsWatch(id);
    this.feedUtils.broadcastWatched$.emit(record);
    const talk = this.openTalk(record, record.userRef ?? '');
    if (detail.type === 'live') {
      this.watch(detail);
      talk.join();
    } else if (!this.player) void this.showRecording();
    await talk.read();
  }

  private watch({ id }: LiveVideoDetail): void {
    if (this.player) return;
    this.isLive.set(true);
    this.player = new LivePlayer(id, this.broadcasts.getPlace(), {
      onStream: (stream) => {
        this.hasPicture = true;
        this.stream.set(stream);
      },
      onOver: () => this.onOver(),
    });
  }

  /** Lists may have been read while it still ran: then there is a recording to watch. */
  private onOver(): void {
    this.isLive.set(false);
    this.stream.set(undefined);
    this.player?.close();
    this.talk()?.leave();
    this.feedUtils.broadcastUpsert$.emit(this.record() ?? this.broadcast());
    if (this.hasPicture) this.isOver.set(true);
    else void this.showRecording();
  }

  /** Anybody can say that it is over: the backend knows. */
  protected override onEndNotice(): void {
    const id = this.record()?._id;
    if (!this.isLive() || !id) return;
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
      await this.onRecordingFailed();
    }
  }

  protected async onRecordingFailed(): Promise<void> {
    this.videoSrc.set(undefined);
    if (this.isDestroyed) return;
    const isAgain = await this.dialog.confirm({
      header: 'BROADCAST',
      message: 'FETCHLIVEBROADCASTFAILED',
      acceptText: 'RETRY',
      cancelText: 'CLOSE',
    });
    if (isAgain) await this.showRecording();
    else await this.leave();
  }

  protected onEnded(): void {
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
