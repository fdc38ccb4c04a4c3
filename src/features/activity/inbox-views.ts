/** The row above the list: it chooses which notifications are shown, and marks all of them as read. */
import '@design-system/foundation/components/zux-icon-button';
/**
 * Put into the templates of both activity pages as text, so its names are resolved in the
 * component that includes it. That component needs views, view(), onView and onShowMore, the
 * translate pipe, and schemas that accept the zux elements.
 */
export const INBOX_VIEWS = `
  <div class="views">
    @for (one of views; track one.view) {
      <button type="button" [attr.aria-pressed]="view() === one.view" (click)="onView(one.view)">
        <zux-tag size="medium" [color]="view() === one.view ? 'app-color-10' : 'stable-light-to-light-20'">
          {{ one.text | translate }}
        </zux-tag>
      </button>
    }
    <zux-icon-button class="more" icon="more" text="ZUVEXAMORE" (click)="onShowMore($event)" />
  </div>
`;

/**
 * The automatic margin pushes the "more" button to the far end of the row, in either writing
 * direction.
 */
export const inboxStyles = `
  .views {
    display: flex;
    flex-wrap: wrap;
    align-items: center;
    gap: var(--spacing-08);
    margin-bottom: var(--spacing-08);
  }
  .views button {
    padding: var(--spacing-08) 0;
    border: 0;
    background: none;
    font: inherit;
    cursor: pointer;
  }
  .views button:focus-visible {
    outline: 2px solid var(--accent);
    outline-offset: 2px;
  }
  .more {
    margin-inline-start: auto;
  }
`;
