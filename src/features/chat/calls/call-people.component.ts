/*
 * Lays out the pictures of a call in two areas: a strip of small tiles with its buttons, and a
 * grid of large ones. It keeps no state: both lists come in as inputs, and the buttons get their
 * `CallAction` objects the same way. The value of `view` becomes a class of the host, and
 * `minimized` moves the strip into a corner over the grid.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, input } from '@angular/core';
import type { CallAction, CallParticipant } from '@design-system/chat/call-participant';
import '@design-system/chat/zux-call-participant';
import { CallButtonComponent } from './call-button.component';

/**
 * The template shows a button only when `isVisible` exists and returns true, so an action without
 * that function stays hidden here.
 */
interface ListActions {
  toggleFloatingList: CallAction;
  showLessUser: CallAction;
  showMoreUser: CallAction;
}

/** The pictures of the people in a call: one large with the others beside it, or all of the same size. */
@Component({
  selector: 'app-call-people',
  imports: [CallButtonComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  host: { '[class]': 'view()', '[class.several]': 'main().length > 1', '[style.--columns]': 'columns()' },
  template: `
    <div class="list">
      @if (actions(); as list) {
        @if (list.showLessUser.isVisible?.()) {
          <app-call-button [action]="list.showLessUser" [hasTitle]="false" />
        }
        @if (!isListHidden()) {
          @for (participant of floating(); track participant.userInfo.userId) {
            <zux-call-participant
              class="small"
              [participant]="participant"
              [isLocal]="participant.userInfo.userId === userId()"
              [actions]="actionsOf()(participant)"
            />
          }
        }
        @if (list.showMoreUser.isVisible?.()) {
          <app-call-button [action]="list.showMoreUser" [hasTitle]="false" />
        }
        @if (list.toggleFloatingList.isVisible?.()) {
          <app-call-button class="toggle" [action]="list.toggleFloatingList" [hasTitle]="false" [isPlain]="true" />
        }
      }
    </div>
    <div class="main">
      @for (participant of main(); track participant.userInfo.userId) {
        <zux-call-participant
          [participant]="participant"
          [isLocal]="participant.userInfo.userId === userId()"
          [actions]="actionsOf()(participant)"
        />
      }
    </div>
  `,
  styles: `
    :host {
      position: relative;
      display: grid;
      grid-template: auto minmax(0, 1fr) / minmax(0, 1fr);
      gap: var(--spacing-08);
      min-height: 0;
    }
    .list {
      display: flex;
      align-items: center;
      justify-content: center;
      gap: var(--spacing-08);
    }
    .small {
      flex: 0 1 8.5rem;
      aspect-ratio: 16 / 10;
    }
    .toggle {
      position: absolute;
      inset: 0 0 auto auto;
    }
    .main {
      display: grid;
      grid-template: minmax(0, 1fr) / repeat(var(--columns), minmax(0, 1fr));
      grid-auto-rows: minmax(0, 1fr);
      gap: var(--spacing-08);
      min-height: 0;
    }
    :host(.minimized) {
      grid-template-rows: minmax(0, 1fr);
    }
    :host(.minimized) .list {
      position: absolute;
      inset: auto var(--spacing-08) var(--spacing-08) auto;
      z-index: 1;
      width: 5rem;
    }
    :host(.minimized) .small {
      flex: 1;
      outline: 2px solid var(--dark);
    }
  `,
})
export class CallPeopleComponent {
  readonly main = input.required<readonly CallParticipant[]>();
  /**
   * Drawn only when `actions` is set, since the whole strip depends on it; the tiles of `main` do
   * not.
   */
  readonly floating = input.required<readonly CallParticipant[]>();
  readonly view = input('default');
  readonly userId = input('');
  /**
   * Takes away only the small tiles: the buttons of the strip still follow their own `isVisible`.
   */
  readonly isListHidden = input(false);
  readonly actions = input<ListActions>();
  readonly actionsOf = input<(participant: CallParticipant) => CallAction[]>(() => []);

  protected columns(): number {
    // The width of the smallest square that holds everybody: for 5 people the root is about 2.24,
    // so 3 columns and 2 rows. With nobody the root is 0, and the minimum of 1 keeps `repeat()`
    // valid, which does not accept 0.
    return Math.max(1, Math.ceil(Math.sqrt(this.main().length)));
  }
}
