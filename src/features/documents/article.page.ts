/*
 * Lays out one article for reading: title, byline, picture, film, text and attached document.
 * Everything shown derives from the article signal, so setting it refreshes the whole page.
 * Picture, film and document take up no room when the article lacks them.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, signal } from '@angular/core';
import { formatDate } from '@design-system/foundation/helpers/dates';
import { userDisplayName } from '@design-system/foundation/helpers/text';
import '@design-system/widgets/zux-img';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-markdown';
import '@media/documents/zux-form-document';
import '@media/players/zux-videoplayer-core';
import type { Question } from '@models/question.model';
import { BasePage } from '@shell/pages/base.page';
import { PageHeaderComponent } from '@shell/pages/page-header.component';

/** An article of the wiki, to read. */
@Component({
  selector: 'article-page',
  imports: [PageHeaderComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [closeIcon]="closeIcon()" (closed)="closeModal()">{{ article().title }}</app-page-header>
    <zux-ion-content class="page-body" [forceOverscroll]="false">
      <article>
        <h1 dir="auto">{{ article().title }}</h1>
        <p>{{ byline() }}</p>
        @if (article().imageData; as picture) {
          <zux-img [src]="picture" [contained]="true" />
        }
        @if (film(); as parameters) {
          <zux-videoplayer-core class="round" [videoPlayerCoreParameters]="parameters" />
        }
        <zux-markdown [content]="article().description" />
        @if (article().document; as document) {
          <zux-form-document [document]="$any(document)" />
        }
      </article>
    </zux-ion-content>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      height: 100%;
    }
    article {
      display: grid;
      gap: var(--spacing-16);
      max-width: 46rem;
      margin-inline: auto;
    }
    h1 {
      margin: 0;
      font-size: 1.5rem;
      font-weight: 900;
      overflow-wrap: anywhere;
    }
    p {
      margin: 0;
      color: var(--ink-soft);
    }
  `,
})
export class ArticlePageComponent extends BasePage {
  /**
   * Starts as an empty object rather than undefined, so that the template and the computed values
   * can read fields before an article is set.
   */
  readonly article = signal<Partial<Question>>({});
  /**
   * Filtering before joining removes the separator along with an empty part: a name 'Kim' with an
   * empty date gives 'Kim', not 'Kim · '.
   */
  protected readonly byline = computed(() => {
    const { user, _lmt } = this.article();
    return [userDisplayName(user), formatDate(_lmt, 'L')].filter(Boolean).join(' · ');
  });
  /**
   * Without a video the result is undefined, which makes the template skip the player. Being
   * computed, the object stays the same until the article changes, so the player does not get new
   * parameters at every check of the view.
   */
  protected readonly film = computed(() => {
    const source = this.article().videoData;
    return source ? { source, controls: true, fullscreen: true } : undefined;
  });
}
