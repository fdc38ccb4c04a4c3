/** The header of every view in the console: it closes the console, widens it, and holds the actions of the view. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type Signal, inject } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import type { AdminList } from '@shell/lists/admin-entry';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import '@design-system/foundation/components/zux-icon-button';
import { PageHeaderComponent } from '@shell/pages/page-header.component';

/** The part of the console that its views can use. */
export abstract class ConsoleFrame {
  abstract readonly isExpanded: Signal<boolean>;
  /** The key of the view that is open. */
  abstract readonly section: Signal<string>;
  /** The collection with which the database view begins, when the console was opened for it. */
  abstract readonly wantedCollection: string | undefined;
  /** Closes the console, unless something is left to save. */
  abstract beforeDismiss(): Promise<void>;
  abstract onToggleFullscreenLeftModal(): void;
  /** The console's own settings for a collection, if there are any. */
  abstract listOf(collectionName: string): AdminList | undefined;
  /** Whether people may add records to a collection, by the rules of its list. */
  abstract mayCreate(collectionName: string): boolean;
  abstract mayEdit(collectionName: string): boolean;
  /** Reads the company's name and picture again, after they may have changed. */
  abstract showLogo(): Promise<void>;
}

@Component({
  selector: 'app-console-header',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  imports: [FullscreenButtonComponent, PageHeaderComponent, TranslatePipe],
  template: `
    <app-page-header [isClosable]="false">
      <zux-icon-button slot="start" icon="close" text="CLOSE" (click)="frame.beforeDismiss()" />
      <app-fullscreen-button slot="start" [isExpanded]="frame.isExpanded()" (click)="frame.onToggleFullscreenLeftModal()" />
      {{ 'CONFIGURATION' | translate }}
      @if (frame.section(); as section) {
        <span>{{ section | translate }}</span>
      }
      <ng-content />
    </app-page-header>
  `,
  styles: `
    :host {
      display: contents;
    }
    span {
      margin-inline-start: var(--spacing-08);
      color: var(--ink-soft);
      font-weight: var(--font-weight-400);
    }
  `,
})
export class ConsoleHeaderComponent {
  protected readonly frame = inject(ConsoleFrame);
}
