/** The comments on a post, on a page of their own: the post itself fills the screen with its photos. */
import { CUSTOM_ELEMENTS_SCHEMA, Component } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/zux-ion-content';
import { AppInputBarComponent } from '@shell/comments/input-bar.component';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { OpenPostPage } from './open-post.base';

/**
 * The class body is empty because state and handlers come from `OpenPostPage`; the template only
 * connects them. Loaded rows set the count of `conversation`, also to zero, while text, media and
 * cancelled replies from the input bar go to `conversation` and mentions go to `writing`. The bar
 * exists only while comments are allowed, and the loader shows while something is being sent.
 * Closing hands back the current `feed()`, not the one the page was opened with, so that the
 * opener receives changes made in between.
 */
@Component({
  selector: 'app-feed-comments-page',
  imports: [AppGridComponent, AppInputBarComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [closeIcon]="closeIcon() || 'close'" (closed)="closeModal({ feed: feed() })">
      {{ 'COMMENTS' | translate: { smart_count: 2 } }}
    </app-page-header>
    <zux-ion-content #scrolled class="page-body">
      <app-grid
        [settings]="commentList()"
        (mentionedUserClicked)="onMentionedUserClicked($event)"
        (dataLoaded)="conversation.count.set($event.length)"
      />
    </zux-ion-content>
    @if (allowComments()) {
      <app-input-bar
        [inputBarConfig]="inputConfig()"
        (sendText)="conversation.onSendText($event.detail)"
        (mediaInput)="conversation.onMedia($event.detail)"
        (mentionsChanged)="writing.onMentionsChanged($event)"
        (replyCancelled)="conversation.onCancelled()"
      />
    }
    @if (conversation.isSending()) {
      <zux-loader class="absolute" size="large" />
    }
  `,
  styleUrl: '../../shell/comments/conversation.css',
})
export class AppFeedCommentsPageComponent extends OpenPostPage {}
