/*
 * Shows the news on a phone as one scrolling page: banners, stories, a horizontal strip of
 * featured posts, then all posts. The base class holds the lists' settings and handles changes,
 * and this class adapts them to the narrow screen. It also extends refreshing and the handling of
 * changed posts, so that the banners and stories keep up with the lists.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, viewChild } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/zux-ion-content';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { CreateButtonComponent } from '@shell/pages/create-button.component';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { FeedsPageBase } from './feeds.page';
import { StoryWizardComponent } from './live/story-wizard.component';
import { NewPostsComponent } from './new-posts.component';
import { PostBannersComponent } from './post-banners.component';

/**
 * The heading above all posts appears only if both lists have posts, since it has nothing to set
 * apart otherwise. The two grid references must keep their names, because the base class finds the
 * grids by them.
 */
@Component({
  selector: 'app-feeds-page',
  imports: [
    AppGridComponent,
    CreateButtonComponent,
    NewPostsComponent,
    PageHeaderComponent,
    PostBannersComponent,
    StoryWizardComponent,
    TranslatePipe,
  ],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @if (isModal()) {
      <app-page-header (closed)="closeModal()">{{ 'FEEDS' | translate }}</app-page-header>
    } @else {
      <h1 class="only-heard">{{ 'FEEDS' | translate }}</h1>
    }
    @if (newPostCount()) {
      <app-new-posts [count]="newPostCount()" (click)="onNewPostClick()" />
    }
    <zux-ion-content class="news" [scrollEvents]="true">
      <zux-ion-refresher slot="fixed" (ionRefresh)="onPull($event)" />
      <app-post-banners />
      <app-story-wizard />
      <app-grid
        #featuredGrid
        class="featured"
        [settings]="strip"
        (selected)="onFeedSelect($event)"
        (dataLoaded)="hasFeaturedItems.set($event.length > 0)"
      />
      @if (hasFeaturedItems() && hasNewsItem()) {
        <h2>{{ 'ALLPOSTS' | translate }}</h2>
      }
      <app-grid
        #feedGrid
        class="posts"
        [settings]="phoneList()"
        (selected)="onFeedSelect($event)"
        (dataLoaded)="onNewsItemLoad($event)"
      />
    </zux-ion-content>
    @if (canCreateFeed) {
      <app-create-button text="NEWPOST" (click)="onCreate()" />
    }
  `,
  styles: `
    :host {
      position: relative;
    }
    /* Posts are as wide as the phone. */
    .news {
      background: var(--page);
    }
    .posts,
    .featured,
    app-story-wizard,
    app-post-banners {
      padding: var(--spacing-16) var(--spacing-16) 0;
    }
    h2 {
      margin: var(--spacing-16) var(--spacing-16) 0;
      font-size: var(--font-size-18);
      font-weight: var(--font-weight-900);
    }
    h2 + .posts {
      padding-top: var(--spacing-08);
    }
    .posts {
      --post-edge: var(--spacing-16);
    }
    /* Low enough that the first post begins on the first screen. */
    .featured {
      --sticky-shape: 2.6;
    }
    .featured:has(zux-grid.none) {
      display: none;
    }
  `,
})
export class FeedsMobilePageComponent extends FeedsPageBase {
  /**
   * Undefined until the view is drawn, hence the optional calls below. The same goes for the
   * stories.
   */
  private readonly banners = viewChild(PostBannersComponent);
  private readonly stories = viewChild(StoryWizardComponent);
  /** The phone's own bar has the search, so the list needs none. */
  protected readonly phoneList = computed<GridSettings>(() => ({ ...this.list(), showSearch: false }));
  /**
   * Read once when the page is created, unlike the computed phoneList, so later changes of the
   * featured settings do not reach the strip. The lines after the spread must stay there to
   * override it.
   */
  protected readonly strip: GridSettings = {
    ...this.featured(),
    direction: 'horizontal',
    heading: this.translate.get('FEEDNEWSUBHEADING1'),
    forceHeading: true,
    showSeeAll: true,
    // The arrow function calls the method without arguments, so nothing the grid passes can end up
    // as its host.
    headerClickFn: () => this.onShowAllFeaturedNews(),
  };

  /**
   * The base class calls this after a pull, a tap on the new posts button, a return to the top of
   * the page, or a reconnect that follows a load from the device. Overriding it here covers all of
   * these.
   */
  protected override async refresh(): Promise<void> {
    // The three parts load side by side. The promise settles when all are done, or as soon as one
    // fails.
    await Promise.all([super.refresh(), this.banners()?.refresh(), this.stories()?.onFetchData()]);
  }

  /**
   * Takes its parameters from the base method, so the two signatures cannot drift apart.
   */
  protected override async transformFeedAndUpdate(...change: Parameters<FeedsPageBase['transformFeedAndUpdate']>): Promise<void> {
    // Awaited, so the lists have taken the change before the banners are read again.
    await super.transformFeedAndUpdate(...change);
    // The banner of posts to read may have lost one of them.
    if (change[0].requireReadReceipts) void this.banners()?.refresh();
  }
}
