/** A post whose photos or video fill the screen of the phone, with its text below. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, signal } from '@angular/core';
import { actionsFor, iconsFor } from '@design-system/cards/card-actions';
import type { CardEntry } from '@design-system/cards/card-entry';
import { type PostRecord, feedToCardEntry } from '@design-system/cards/entries/feed-entry';
import '@design-system/cards/feed/zux-card-feed';
import '@media/slides/zux-feed-detail';
import type { Feed } from '@models/feed.model';
import '@design-system/foundation/components/zux-icon-button';
import { OpenPostPage } from './open-post.base';

/**
 * Draws the media from `media()` and puts the card from `entry` below them. `slide` is kept in
 * step with the viewer in both directions. Comments are not written here: the handlers on the card
 * close this page and open the one for comments.
 */
@Component({
  selector: 'app-feed-detail-page',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-feed-detail
      [mediaSrc]="media()"
      [focusMediaOnOpen]="focusMediaOnOpen()"
      [currentSlideIndex]="slide()"
      (slideChanges)="slide.set($event.detail)"
      (closed)="closeModal({ feed: feed() })"
    >
      <zux-icon-button slot="end" color="light" icon="download" text="DOWNLOAD" (click)="onDownload($event)" />
      @if (moreActions().length) {
        <zux-icon-button slot="end" color="light" icon="more" text="MORE" (click)="onShowMore($event)" />
      }
      <zux-card-feed [entry]="entry()" (userClicked)="openPart($event)" (groupClicked)="openPart($event)" />
    </zux-feed-detail>
  `,
  styles: `
    :host {
      display: block;
      height: 100%;
    }
    zux-card-feed {
      display: block;
      border-radius: var(--border-radius-16) var(--border-radius-16) 0 0;
      background: var(--surface);
      color: var(--ink);
      overflow: clip;
    }
  `,
})
export class AppFeedDetailPageComponent extends OpenPostPage {
  readonly focusMediaOnOpen = signal(false);
  /**
   * Fixed to false, as this template has no input bar.
   */
  protected override readonly hasComposer = signal(false);

  /** The card of the post without its pictures, which are above it already. */
  protected readonly entry = computed<CardEntry>(() => {
    const post = this.feed() as Feed;
    // Read only for its side effect: the card is computed again when the translations change.
    this.translate.version();
    const { icons, topActions, bottomActions } = this.postActions;
    // A missing count is treated as zero, which leaves `comments` empty, so that the footer shows
    // the invitation instead.
    const { commentsCount = 0 } = post;
    const comments = commentsCount ? this.translate.get('VIEWALLCOMMENTS', { smart_count: commentsCount }) : '';
    // Decides whether the input gets the focus. With 3 comments, only the comment icon sets it;
    // with none, each way in does, as there is nothing to read.
    const open = (isWriting: boolean) => () => this.openComments(isWriting || !commentsCount);
    return {
      ...feedToCardEntry(post as PostRecord, this.el.nativeElement),
      mediaSrc: [],
      mediaBadges: [],
      mediaIcons: [],
      // Unlike in lists, the text of a post that waits for a decision is shown, too.
      showBottomActionsOnly: false,
      firstCommentHandler: open(false),
      icons: iconsFor(
        icons.map((icon) => (icon.icon === 'comment' ? { ...icon, handler: open(true) } : icon)),
        post,
      ),
      topActions: actionsFor(topActions, post),
      bottomActions: actionsFor(bottomActions, post),
      footerActions: this.allowComments()
        ? [{ text: comments || this.translate.get(this.invitation()), handler: open(false) }]
        : [],
    };
  });

  private async openComments(focusInput: boolean): Promise<void> {
    const feed = this.feed();
    // Closing is awaited first, so that the comments do not open on top of this page. The post
    // goes along for the opener.
    await this.closeModal({ feed });
    await this.utils.showFeedComments(feed, focusInput);
  }

  /**
   * Target and event are passed on at once, before anything is awaited, as `currentTarget` is gone
   * after the event.
   */
  protected async onDownload(click: Event): Promise<void> {
    await this.dialog.actionsheet({ buttons: this.downloads() }, click.currentTarget as Element, click);
  }
}
