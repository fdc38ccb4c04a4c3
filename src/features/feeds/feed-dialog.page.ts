/** A post with its photos, poll, documents and comments. Also shows the event of a post, and the preview of a new post. */
import { NgTemplateOutlet } from '@angular/common';
import { CUSTOM_ELEMENTS_SCHEMA, Component, type ElementRef, computed, inject, signal, viewChild } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import { actionsFor, iconsFor } from '@design-system/cards/card-actions';
import type { CardEntry } from '@design-system/cards/card-entry';
import { type CalendarEventConfig, type PostRecord, feedToCardEntry } from '@design-system/cards/entries/feed-entry';
import '@design-system/cards/feed/zux-card-feed';
import '@design-system/foundation/components/zux-loader';
import { type ButtonConfig, menuEntry } from '@helpers/actions';
import { userDisplayName } from '@helpers/text';
import '@design-system/widgets/lists/zux-ion-refresher';
import type { AvatarUser } from '@design-system/widgets/zux-avatar';
import '@design-system/widgets/zux-ion-content';
import type { FormFooterButton } from '@forms/chrome/zux-form-footer';
import '@forms/chrome/zux-form-footer';
import { openFullscreen } from '@media/slides/open-fullscreen';
import type { CalendarEvent } from '@models/calendar-event.model';
import type { Feed } from '@models/feed.model';
import { AppInputBarComponent } from '@shell/comments/input-bar.component';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import '@design-system/foundation/components/zux-icon-button';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { OpenPostPage } from './open-post.base';
import { PostRelease } from './post-release';

/**
 * Milliseconds between the first comments arriving and the scroll to them, which leaves time for
 * the rows to be laid out.
 */
const BEFORE_SCROLLING = 300;
/**
 * Duration of the scroll itself, in milliseconds.
 */
const SCROLLING = 200;

/**
 * One dialog for several uses, told apart by the signals `eventMode`, `previewMode` and
 * `detailView`. Title, card, menu, footer buttons and comments are computed from these flags and
 * from `feed`, so a change to the post, such as an event update taken in `ngOnInit`, reaches them
 * without further calls.
 */
@Component({
  selector: 'app-feed-dialog-page',
  imports: [AppGridComponent, AppInputBarComponent, NgTemplateOutlet, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './feed-dialog.page.html',
  styleUrls: ['../../shell/comments/conversation.css', './feed-dialog.page.css'],
})
export class AppFeedDialogPageComponent extends OpenPostPage {
  // Inputs
  readonly eventMode = signal(false);
  readonly previewMode = signal(false);
  /** The pictures fill the screen, and the text stands beside them. */
  readonly detailView = signal(false);
  readonly scrollToCommentOnOpen = signal(false);
  /** Publishes the post, where the dialog shows a preview. */
  readonly postHandler = signal<(() => Promise<unknown>) | undefined>(undefined);
  readonly closeHandler = signal<(() => unknown) | undefined>(undefined);

  private readonly section = viewChild<ElementRef<HTMLElement>>('section');
  private readonly release = inject(PostRelease);
  /**
   * Cleared by the first load, so that reloading never scrolls the reader away.
   */
  private isFirstLoad = true;

  /**
   * A preview wins over the event mode: with both set, the title is `PREVIEWPOST`. An unsaved post
   * that is neither a preview nor an event gets that title, too.
   */
  protected readonly modalTitle = computed(() => {
    if (this.previewMode() || !this.isSaved()) return this.eventMode() && !this.previewMode() ? 'ZUVEXAEVENT' : 'PREVIEWPOST';
    return this.eventMode() ? 'ZUVEXAEVENT' : 'POSTNOUN';
  });
  protected readonly hasComments = computed(() => this.isSaved() && !this.detailView() && !this.eventMode());
  /**
   * Narrower than `hasComments`: where commenting is not allowed, existing comments still show,
   * but without an input bar.
   */
  protected override readonly hasComposer = computed(() => this.hasComments() && this.allowComments());
  protected readonly saidBelow = computed<GridSettings>(() => ({
    ...this.commentList(),
    heading: this.translate.get('COMMENTS', { smart_count: 2 }),
    forceHeading: true,
    showTotalOnly: true,
    hideEmptyState: true,
    extraClass: 'margin',
  }));

  /**
   * Builds the card for the current mode. The event mode returns early, so icons and buttons of
   * the post itself are added only in the other modes.
   */
  protected readonly cardFeedEntry = computed<CardEntry>(() => {
    const post = this.feed() as Feed;
    // Read so that a change of the translations computes the card again.
    this.translate.version();
    const entry = feedToCardEntry(post as PostRecord, this.el.nativeElement, true);
    if (this.eventMode()) return { ...entry, eventConfigs: this.eventPart(entry), showBottomActionsOnly: false };
    const { icons, topActions, bottomActions } = this.postActions;
    // The input bar is looked up on the press, because it may not be drawn yet when the card is
    // computed.
    const focus = (): unknown => this.inputBar()?.focusInputField(false, true);
    // Without an input bar the comment icon keeps its usual handler.
    const shown = icons.map((icon) => (icon.icon === 'comment' && this.hasComposer() ? { ...icon, handler: focus } : icon));
    return {
      ...entry,
      // Cards in lists show only the buttons of a post that waits for a decision. Here the user reads the whole post first.
      showBottomActionsOnly: false,
      // The documents stand below. Only live videos keep their sign.
      ...(!post.broadcast && { mediaIcons: [] }),
      ...(this.detailView() && { actions: this.downloads() }),
      icons: iconsFor(shown, post),
      topActions: actionsFor(topActions, post),
      bottomActions: actionsFor(
        bottomActions.filter(({ actionType }) => actionType !== 'open'),
        post,
      ),
    };
  });

  /**
   * The order matters: a preview has no menu, even when it shows an event.
   */
  protected override readonly moreActions = computed<ButtonConfig[]>(() => {
    if (this.previewMode()) return [];
    return this.eventMode() ? this.eventActions() : this.postMenu();
  });

  /** Buttons to approve or decline a post that waits for a decision, or to publish a preview. */
  protected readonly footerButtons = computed<FormFooterButton[]>(() => {
    const post = this.feed() as Feed;
    // Checked first, so a post that waits for the user's decision never gets the buttons for
    // publishing.
    if (this.release.mayDecide(post)) {
      // Wraps a decision so that the dialog closes only if it returns true; otherwise the post
      // stays open.
      const decided = (decide: () => Promise<boolean>) => async () => {
        if (await decide()) await this.closeModal(false);
      };
      const decline = (): Promise<boolean> => {
        // It is deleted by that.
        this.isBeingDeleted = true;
        return this.release.declineFeed(post);
      };
      return [
        { text: 'DECLINE', color: 'danger', fill: 'outline', handler: decided(decline) },
        { text: 'APPROVE', color: 'app-color', handler: decided(() => this.release.feedValidate(post)) },
      ].map((button) => ({ ...button, text: this.translate.get(button.text) }));
    }
    const publish = this.postHandler();
    // The buttons below are for drafts outside the event mode, and need either a handler that
    // publishes or the web, where the way back is offered.
    if (this.feed()._id !== 'draft' || this.eventMode() || !(publish || this.isWeb)) return [];
    const send = async (): Promise<void> => {
      // Publishing is awaited before closing, so an error leaves the preview open with its
      // content.
      await publish?.();
      if (publish) await this.closeModal(false);
    };
    // The second argument lets the opener tell going back from the other ways of closing, which
    // pass none.
    const back = { text: 'ZUVEXABACK', color: 'light', handler: () => this.closeModal(false, 'preview-back') };
    return [...(this.isWeb ? [back] : []), { text: 'ZUVEXAPOST', color: 'app-color', handler: send }].map((button) => ({
      ...button,
      text: this.translate.get(button.text),
    }));
  });

  override ngOnInit(): void {
    super.ngOnInit();
    const { utils } = this;
    // A post that is not saved may lack its author, so the signed-in user stands in for the card.
    // Saved posts are left as they are.
    if (!this.feed().user && !this.isSaved()) {
      this.feed.update((post) => ({ ...post, user: this.session.user as Feed['user'] }));
    }
    // Merges a changed event into the post. Events of other posts are ignored by their id, and
    // fields that the message lacks keep their values.
    const take = (changed: CalendarEvent): void => {
      if (changed._id !== this.feed().event?._id) return;
      this.feed.update((post) => ({ ...post, event: { ...post.event, ...changed } as CalendarEvent }));
    };
    // Both streams share one handler. The same event arriving on both does no harm, as the second
    // merge sets the same values.
    this.addSubscription(utils.eventActionUpdated$, take);
    this.addSubscription(utils.eventUpsert$, take);
  }

  /**
   * A given handler replaces the closing: `closeModal` is not called then.
   */
  protected close(): void {
    const handler = this.closeHandler();
    if (handler) handler();
    else void this.closeModal(false);
  }

  protected onSlideChanges(event: Event): void {
    this.slide.set((event as CustomEvent<number>).detail);
  }

  protected async onMediaClicked(event: Event): Promise<void> {
    event.stopPropagation();
    // Opens the viewer at the picture that is in front in the card.
    await this.showMedia(this.cardFeedEntry(), this.feed().user, this.slide());
  }

  /** The post shares another one, whose photos stand in its card. */
  protected async onSharedMediaClicked(event: Event): Promise<void> {
    event.stopPropagation();
    const { sharedFeed } = this.feed();
    if (sharedFeed) await this.showMedia(feedToCardEntry(sharedFeed as PostRecord), sharedFeed.user, this.slide());
  }

  /**
   * Does nothing for audio, in a preview or without media. The defaults cover cards that have no
   * `mediaSrc`.
   */
  private async showMedia({ mediaSrc = [], mediaType }: CardEntry, user: Feed['user'], currentSlideIndex = 0): Promise<void> {
    if (mediaType === 'audio' || this.previewMode() || !mediaSrc.length) return;
    const fullscreenParams = { heading: userDisplayName(user), user: user as AvatarUser | undefined };
    await openFullscreen({ mediaSrc: mediaSrc as string[], currentSlideIndex, fullscreenParams });
  }

  protected onDataloaded(rows: readonly unknown[]): void {
    // An empty result leaves the count as it was.
    if (rows.length) this.conversation.count.set(rows.length);
    if (this.isFirstLoad && rows.length && this.scrollToCommentOnOpen())
      setTimeout(() => void this.showSection(), BEFORE_SCROLLING);
    // Also cleared by an empty first load, so comments that arrive later do not cause a scroll.
    this.isFirstLoad = false;
  }

  private async showSection(): Promise<void> {
    // A section that is not drawn counts as 0, and then nothing is scrolled.
    const top = this.section()?.nativeElement.offsetTop ?? 0;
    const scroll = await this.scrolled().nativeElement.getScrollElement();
    // The distance is relative to the current position, so it fits content that still stands at
    // its top.
    if (top > 0) await scroll?.scrollByPoint?.(0, top, SCROLLING);
  }

  /** In a preview nobody can answer the invitation yet. */
  private eventPart({ eventConfigs }: CardEntry): CardEntry['eventConfigs'] {
    const configs = eventConfigs as CalendarEventConfig | undefined;
    if (!configs) return undefined;
    // `??` keeps a total of 0; only a missing total is replaced by the number of invited users, if
    // the event lists them.
    const totalUserCount = configs.totalUserCount ?? this.feed().event?.usersRef?.length;
    return { ...configs, totalUserCount, ...(this.previewMode() && { actions: [], eventHandler: undefined }) };
  }

  private eventActions(): ButtonConfig[] {
    const event = this.feed().event;
    // Needs a stored event, and a user who is an admin or created it. Everyone else gets an empty
    // menu.
    if (!event?._id || !(this.isAdmin || event.creatorRef === this.session.userId)) return [];
    const edit = async (): Promise<void> => {
      // The dialog is closed before the editor opens, so that the two do not lie on top of each
      // other.
      await this.closeModal();
      await this.utils.onShowEventUpsert(event, this.feed());
    };
    const remove = () => {
      // The post that announces the event is deleted with it.
      this.isBeingDeleted = true;
      return this.utils.onUpdateEntity({
        item: event,
        collectionName: 'calendarEvents',
        type: 'delete',
        message: 'DELETECONFIRM',
        // Closing is left to the callback of the update, and is not done when the question is
        // asked.
        actionCallback: () => this.closeModal(),
      });
    };
    return [menuEntry('ZUVEXAEDIT', 'edit', edit), menuEntry('DELETE', 'delete', remove)];
  }
}
