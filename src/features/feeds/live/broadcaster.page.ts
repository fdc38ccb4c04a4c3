/*
 * Carries the user's own broadcast from the camera preview to the decision about its recording. A
 * studio films, either behind the page or in a frame, and reports back when the broadcast is over.
 * Starting goes through the studio, then the saved record, then the tie between both, and only
 * then the page counts as live. Ending reverses this: the page stops being live at once, the
 * studio finishes the recording, and viewers are told after that. The signals feed one computed
 * object for the chat element, while the plain fields keep the record and the post for sharing,
 * deleting and downloading.
 */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  type ElementRef,
  type OnDestroy,
  computed,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { DomSanitizer, type SafeResourceUrl } from '@angular/platform-browser';
import { keepAppAwake } from '@core/platform/wake-lock';
import { PubnubService } from '@core/services/chat/pubnub.service';
import { UsersService } from '@core/services/users.service';
import { type BroadcastParams, BroadcastType } from '@design-system/chat/broadcast-params';
import '@design-system/chat/zux-broadcast-chat';
import type { Broadcast } from '@models/broadcast.model';
import type { Feed } from '@models/feed.model';
import type { User } from '@models/user.model';
import { AppInputBarComponent } from '@shell/comments/input-bar.component';
import { firstValueFrom } from 'rxjs';
import { BroadcastPage, broadcastPageStyles } from './broadcast.base';
import { CameraRefused, FrameStudio, PhoneStudio, type Studio, filmsInFrame } from './studio';

/** In seconds: how long a broadcast may last, and how long before its end the user is warned. */
const LONGEST = 45 * 60;
const WARNED = 10 * 60;
/**
 * At most this many people are loaded for the line about who is online. The choice of its text
 * depends on this number too: only a third person leads to AREONLINE2.
 */
const FACES = 3;
/** In milliseconds. A recording whose end takes longer than this is waited for with a word about it. */
const SOON = 2_000;

/** The user's own broadcast: he starts it, ends it, and then shares or deletes the recording. */
@Component({
  selector: 'app-broadcaster-page',
  imports: [AppInputBarComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @for (address of frames(); track address) {
      <iframe #frame [src]="address" allow="microphone; camera; autoplay" [title]="frameTitle"></iframe>
    }
    <zux-broadcast-chat
      #view
      [messages]="talk()?.messages() ?? []"
      [broadcastParams]="params()"
      (sendText)="onSendText($event.detail)"
    >
      @if (isLive() && !broadcast().disableComments) {
        <app-input-bar slot="input-bar" [inputBarConfig]="composer" />
      }
    </zux-broadcast-chat>
  `,
  styles: broadcastPageStyles,
})
export class BroadcasterPageComponent extends BroadcastPage implements OnDestroy {
  /** What the user has filled in about the broadcast. */
  readonly broadcast = input.required<Partial<Broadcast>>();

  /**
   * The menu behind this button is where a live broadcast with comments is ended, because the
   * close handler is left out then.
   */
  protected readonly composer = this.inputConfig({ icon: 'more', text: 'MORE', handler: (event) => this.showMore(event) });
  /** The address of the frame that films, once it is known. Another one gets a new frame. */
  protected readonly frames = signal<SafeResourceUrl[]>([]);
  protected readonly frameTitle = this.translate.get('BROADCAST');
  /**
   * Undefined until the template has drawn a frame, and for good when the phone studio films. So
   * the frame studio gets a function that looks it up each time, not the element.
   */
  private readonly frame = viewChild<ElementRef<HTMLIFrameElement>>('frame');
  /**
   * Set by end() and not reset afterwards, so the page stays in its state of sharing or deleting
   * until it closes.
   */
  private readonly hasFinished = signal(false);
  /**
   * Written from two sides: before the broadcast with who is online, after it with who has
   * watched.
   */
  private readonly status = signal<BroadcastParams['broadcastStatus']>(undefined);
  private readonly users = inject(UsersService);
  private readonly online = inject(PubnubService);
  private readonly sanitizer = inject(DomSanitizer);
  private studio?: Studio;
  /**
   * Exists from the moment the record is saved. undo() clears it, end() and onShare() replace it,
   * and without it sharing, deleting and downloading do nothing.
   */
  private record?: Broadcast;
  /**
   * Stays undefined when the post could not be saved, and then showPost() and the second half of
   * onDelete() are skipped.
   */
  private post?: Feed;
  private letSleep?: () => void;

  /**
   * Computed anew when one of the signals it reads changes. The record and the post are plain
   * fields, so a change to them alone does not refresh the chat.
   */
  protected readonly params = computed((): BroadcastParams => {
    const [isLive, finished, isBusy] = [this.isLive(), this.hasFinished(), this.isActing()];
    // Shared by the start, delete and share buttons, so that none of them can be pressed while an
    // action is running.
    const large = { size: 'large', cssClass: 'expanded', disabled: isBusy };
    return {
      user: this.me,
      title: this.translate.get('ZUVEXAYOU'),
      broadcastType: BroadcastType.broadcaster,
      isLive,
      finished,
      statusActions: this.badges(),
      broadcastStatus: this.status(),
      isWaiting: isBusy && !finished,
      // The broadcast is ended in the menu beside the comments, if there are any.
      ...((!isLive || this.broadcast().disableComments) && { closeHandler: () => this.beforeDismiss() }),
      ...(finished && {
        headerTopActions: [{ actionType: 'icon', icon: 'download', text: 'DOWNLOAD', handler: () => this.onDownload() }],
      }),
      footerAction: {
        ...large,
        cssClass: 'expanded start-live',
        text: this.translate.get('STARTLIVEVIDEO'),
        color: 'app-color',
        handler: () => this.start(),
      },
      shareOptions: {
        text: this.translate.get('SHAREFOR24HOURSONLY'),
        shareButtons: [
          { ...large, text: this.translate.get('DELETE'), color: 'light', handler: () => this.onDelete() },
          { ...large, text: this.translate.get('SHARE'), color: 'app-color', handler: () => this.onShare() },
        ],
      },
    };
  });

  override ngOnInit(): void {
    super.ngOnInit();
    // Not waited for, so the camera and the line about who is online load side by side. prepare()
    // reports a studio that fails to open by itself.
    void this.prepare();
    this.showWhoIsOnline().catch((error: unknown) => this.log.error('Who is online is not known.', error));
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.broadcasts.isOnAir.set(false);
    this.letSleep?.();
    // After end() this is already false, so viewers are not told a second time. The message has to
    // go out before the talk is left in the next step.
    if (this.isLive()) this.tellEnd();
    this.talk()?.leave();
    this.studio?.release();
  }

  /** The dialog calls this when the user presses Escape or goes back. */
  async beforeDismiss(): Promise<void> {
    // While a start, a share or a deletion is running, the request to close is ignored. Otherwise
    // the page could disappear between saving the record and going live.
    if (!this.isLive()) return this.isActing() ? undefined : this.leave();
    const answer = await this.dialog.confirm({ header: 'BROADCAST', message: 'ENDBROADCASTCONFIRM', acceptText: 'FINISH' });
    // Ends the broadcast but does not close the page, because the user still has to share or
    // delete the recording.
    if (answer) await this.finish();
  }

  /** A reload would end the broadcast for everybody, so the browser asks first. */
  get hasChanges(): boolean {
    return this.isLive();
  }

  // Before the broadcast

  private async prepare(): Promise<void> {
    // Used when the studio finds that the broadcast is over without the user having ended it. It
    // takes the same path as the menu, and end() ignores it if the page is not live.
    const onOver = (): void => void this.finish();
    // Angular takes the address of an iframe only as such a resource URL. Each call makes a new
    // object, which the template tracks, so the old frame is replaced even if the address is the
    // same.
    const show = (address: string): void => this.frames.set([this.sanitizer.bypassSecurityTrustResourceUrl(address)]);
    try {
      this.studio = filmsInFrame()
        ? new FrameStudio(this.broadcasts, show, () => this.frame()?.nativeElement, onOver)
        : new PhoneStudio(this.broadcasts, onOver);
      await this.studio.open();
    } catch (error) {
      // If the page was closed while the studio was opening, nobody is left to read the alert.
      if (!this.isDestroyed) await this.tellFailure(error);
    }
  }

  private async showWhoIsOnline(): Promise<void> {
    const { group = [] } = this.broadcast();
    const ids = (await firstValueFrom(this.authentication.getAllDescendantUserIds(false, group))) ?? [];
    const online = await firstValueFrom(this.online.getOnlineUsers());
    // Duplicate ids are dropped and the user himself is left out, so that the count below is a
    // count of other people.
    const here = [...new Set(ids)].filter((id) => id !== this.session.userId && online.has(id));
    const users = await this.peopleOf(here.slice(0, FACES));
    const [{ firstName: name } = {} as Partial<User>] = users;
    // The number of loaded people picks the text. With five people online, three are loaded, index
    // 3 is past the end of the list, and AREONLINE2 gets the first name and a count of 4.
    const key = ['ALLUSEROFFLINE', 'ISONLINE', 'AREONLINE'][users.length] ?? 'AREONLINE2';
    // These requests can take longer than the user needs to start. By then the line is no longer
    // wanted, and after the end it would overwrite the number of visitors.
    if (this.isLive() || this.hasFinished()) return;
    this.status.set({ users, text: this.translate.get(key, { name, count: here.length - 1 }) });
  }

  private async peopleOf(ids: string[]): Promise<User[]> {
    return ids.length ? firstValueFrom(this.users.getUsersByIds(ids)) : [];
  }

  private start(): Promise<void> {
    return this.actOnce(() => this.goLive());
  }

  /**
   * Nothing is visible to others until begin(): a failure in an earlier step leads to undo(),
   * which removes the video and the record together.
   */
  private async goLive(): Promise<void> {
    const { studio } = this;
    if (!studio || this.isLive()) return;
    try {
      if (this.realtime.lacksSocket()) throw new Error('A live video needs a socket');
      const liveVideoId = await studio.start();
      // Kept in the field at once, so that undo() finds it if tying it to the live video fails.
      this.record = await this.saveRecord();
      const isTied = await this.broadcasts.patchBroadcastsExternal(this.record.channelId ?? '', liveVideoId, this.record._id);
      // A page closed during the start was not live yet when it was destroyed, so this is the
      // place that notices. The error makes undo() remove the record, and no alert follows.
      if (!isTied || this.isDestroyed) throw new Error('The live video has ended before it began');
      this.begin(this.record);
      // The broadcast is already running, so missing details must not end it. The record then
      // simply has no payload.
      const detail = await this.broadcasts.getBroadcastDetailById(liveVideoId).catch(() => null);
      // Lists read the type in this payload to tell a live broadcast from a recorded one, so it is
      // added before the record is announced.
      this.record = { ...this.record, bambuserPayload: detail ?? undefined };
      void this.announce(this.record);
    } catch (error) {
      // Cleans up before the alert, so that nothing left behind waits for the user to close a
      // dialog.
      await this.undo();
      if (!this.isDestroyed) await this.tellFailure(error);
    }
  }

  private saveRecord(): Promise<Broadcast> {
    // The undefined user overrides one that the form data may bring along, so the profile is not
    // stored with the broadcast.
    const record = { ...this.broadcast(), user: undefined, date: new Date(), expiryDate: this.broadcasts.firstExpiry() };
    return firstValueFrom(this.broker.upsert('broadcasts', record));
  }

  /** Removes everything that a failed start has left behind. */
  private async undo(): Promise<void> {
    const { record } = this;
    // Cleared first, so that no other action can pick up a record that is about to be deleted.
    // Failures of both removals are swallowed, since the error that made the start fail is the one
    // to report.
    this.record = undefined;
    await this.studio?.discard().catch(() => undefined);
    if (record) await firstValueFrom(this.broker.delete('broadcasts', record._id)).catch(() => undefined);
  }

  private async tellFailure(error: unknown): Promise<void> {
    this.log.error('A broadcast does not begin.', error);
    const reason = this.realtime.lacksSocket() ? 'BROADCASTBLOCKED' : 'BROADCASTERROR';
    // A refused camera takes precedence over a missing socket, because it is what the user can act
    // on.
    await this.dialog.alert('BROADCAST', error instanceof CameraRefused ? 'BROADCASTMEDIAERROR' : reason);
  }

  // During the broadcast

  private begin(record: Broadcast): void {
    this.isLive.set(true);
    this.broadcasts.isOnAir.set(true);
    this.letSleep = keepAppAwake();
    this.openTalk(record, this.me._id).join();
    // prettier-ignore
    this.view()?.nativeElement.startCountDown(
      LONGEST, WARNED,
      () => void this.dialog.alert('BROADCASTCOUNTDOWNHEAD', 'BROADCASTCOUNTDOWNDESCRIPTION'),
      () => void this.finish(),
    );
  }

  private async announce(record: Broadcast): Promise<void> {
    // Makes the row of stories load again, before the post exists.
    this.feedUtils.broadcastUpsert$.emit(record);
    this.broadcasts.notify(record);
    const { _id, _tenantRef, description, title, group, disableNotifications, disableLikes, disableComments, disableSharing } =
      record;
    const now = new Date();
    const post: Partial<Feed> = {
      date: now,
      startDate: now,
      validated: true,
      userRef: this.me._id,
      userLanguage: this.translate.getCurrentLanguage(),
      description: description || title,
      group,
      _tenantRef,
      broadcastRef: _id,
      language: 'all',
      disableNotifications,
      disableLikes,
      disableComments,
      disableSharing,
    };
    try {
      const saved = await firstValueFrom(this.broker.upsert('feeds', post));
      // What was sent holds only the author's id, so the profile is added here for the lists that
      // show the post.
      this.post = { ...saved, user: this.me };
      this.showPost();
    } catch (error) {
      // Goes on without the post: the groups still get the notification, and the broadcast among the stories.
      this.log.error('A broadcast has no post.', error);
    }
  }

  private showPost(): void {
    // Joins the post with the record as it is now, so callers have to update the record before
    // they call this.
    if (this.post) this.utils.feedUpsert$.emit({ item: { ...this.post, broadcast: this.record } });
  }

  private showMore(event?: Event): void {
    // Ends the broadcast without a further question, unlike closing the page, which asks first.
    const finish = { actionType: 'finish', icon: 'close', text: this.translate.get('FINISH'), handler: () => void this.finish() };
    void this.dialog.actionsheet(
      { buttons: [finish], heading: this.translate.get('BROADCAST'), placement: 'above' },
      event?.currentTarget as Element | undefined,
      event,
    );
  }

  // After the broadcast

  private finish(): Promise<void> {
    return this.actOnce(() => this.end(), 'end');
  }

  private async end(): Promise<void> {
    const { record } = this;
    // The menu, the countdown and the studio can each ask for the end. Whoever comes second finds
    // the page no longer live and changes nothing.
    if (!this.isLive() || !record) return;
    const talk = this.talk();
    // Copied before the talk is left. This list is saved with the broadcast, while the visitors
    // below are used for the text and the faces.
    const viewers = [...(talk?.viewers() ?? [])];
    this.isLive.set(false);
    this.broadcasts.isOnAir.set(false);
    this.hasFinished.set(true);
    this.view()?.nativeElement.stopCountDown();
    this.letSleep?.();
    // Viewers see and hear the user until the studio has stopped, so it does not wait for anything.
    const stopping = this.studio?.stop().then(
      () => true,
      () => false,
    );
    const visitors = [...(talk?.visitors ?? [])];
    const text = visitors.length
      ? this.translate.get('BROADCASTEND', { smart_count: visitors.length })
      : this.translate.get('NOVIEWERS');
    this.status.set({ text });
    // Shown only if the recording is slow. If it stops after 1.5 seconds the timer is cleared and
    // the text never appears; if it takes 6 seconds, the user reads it from the second second on.
    const sending = setTimeout(() => this.status.set({ text: this.translate.get('RECORDINGISSENT') }), SOON);
    const isWhole = await stopping;
    clearTimeout(sending);
    // Viewers are told only now, because until the studio has stopped they are still receiving the
    // last seconds. Leaving comes after the message.
    talk?.tellEnd();
    talk?.leave();
    // Compared with false on purpose: without a studio the value is undefined, and then there is
    // no cut recording to report.
    if (isWhole === false) void this.dialog.alert('BROADCAST', 'RECORDINGISCUT');
    // Puts the number of visitors back at once, so that the text about sending does not stay while
    // the faces are loading.
    this.status.set({ text });
    this.status.set({ text, users: await this.peopleOf(visitors).catch(() => []) });
    // Changes the type only in the copy for the lists, so that they show a recording from now on.
    // The patch below sends just the viewers.
    const bambuserPayload = record.bambuserPayload && { ...record.bambuserPayload, type: 'archived' as const };
    this.record = { ...record, bambuserPayload, finalViewCountList: viewers };
    const change = { _id: record._id, finalViewCountList: viewers };
    await firstValueFrom(this.broker.patch('broadcasts', change)).catch(() => undefined);
    this.feedUtils.broadcastUpsert$.emit(this.record);
    this.showPost();
  }

  /** Tells viewers and lists that the broadcast ends, when the page is closed while it is still live. */
  private tellEnd(): void {
    this.talk()?.tellEnd();
    if (this.record) this.feedUtils.broadcastUpsert$.emit(this.record);
  }

  private async onShare(): Promise<void> {
    await this.act(async (record) => {
      // If the new expiry date cannot be set, the steps after it do not run and the page stays
      // open with the record unchanged.
      this.record = { ...record, ...(await this.broadcasts.setBroadcastExpiryDate(record)) };
      this.feedUtils.broadcastUpsert$.emit(this.record);
      this.showPost();
      await this.leave();
    });
  }

  private async onDelete(): Promise<void> {
    await this.act(async (record) => {
      // Comes first, because lists are told and the page closes only when the broadcast is really
      // deleted.
      await firstValueFrom(this.broker.delete('broadcasts', record._id));
      this.utils.broadcastDeleted$.emit(record);
      const { post } = this;
      if (post) {
        // The backend deletes the post together with the broadcast, and may have done so already.
        await firstValueFrom(this.broker.delete('feeds', post._id)).catch(() => undefined);
        this.utils.feedDeleted$.emit(post);
      }
      await this.leave();
    });
  }

  private async onDownload(): Promise<void> {
    await this.act((record) => this.download(record));
  }

  private async act(work: (record: Broadcast) => Promise<void>): Promise<void> {
    const { record } = this;
    // The record is captured before the work begins, so the whole action uses the same one. A
    // press during another action is dropped, not queued.
    if (record && !this.isActing()) await this.actOnce(() => work(record));
  }
}
