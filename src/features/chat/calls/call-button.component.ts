/*
 * Turns one `CallAction` into clickable elements. The template calls the action's own functions
 * for icon, colour, title and badge, so signals read inside them redraw the button and nothing is
 * copied into fields here. Icon and title both lead to `press`, which runs the handler behind a
 * lock, while the arrow leads to `openMenu`, which first asks the action for its entries.
 * `isVisible` is not evaluated here, so whoever places the button has to check it.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, inject, input } from '@angular/core';
import { TranslateService } from '@core/services/translate.service';
import type { CallAction } from '@design-system/chat/call-participant';
import '@design-system/foundation/components/zux-icon';
import { showContextMenu } from '@design-system/foundation/overlays/presenters';
import '@design-system/widgets/zux-badge';

/** A round button of a call with its name below. A small button beside it opens the list of devices. */
@Component({
  selector: 'app-call-button',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @let shown = action();
    <span class="buttons {{ shown.color() }}" [class.plain]="isPlain()">
      <button type="button" class="main" [attr.aria-label]="nameOf(shown)" (click)="press($event)">
        <zux-icon [name]="shown.icon()" />
        @if (shown.badge?.(); as count) {
          <zux-badge color="danger" [attr.text]="count" />
        }
      </button>
      @if (hasMenu() && shown.getMenu) {
        <button type="button" class="menu" aria-haspopup="menu" [attr.aria-label]="menuName" (click)="openMenu($event)">
          <zux-icon name="arrow-up" size="small" />
        </button>
      }
    </span>
    @if (hasTitle()) {
      <span class="title" aria-hidden="true" (click)="press($event)">{{ shown.title() }}</span>
    }
  `,
  styles: `
    :host {
      display: grid;
      justify-items: center;
      gap: var(--spacing-04);
      color: var(--light);
      font-size: var(--font-size-12);
    }
    .buttons {
      display: flex;
      overflow: hidden;
      border-radius: 1.5rem;
      background: var(--light-20);
      color: var(--light);
    }
    .buttons.light {
      background: var(--light);
      color: var(--dark);
    }
    .buttons.danger {
      background: var(--danger);
    }
    .buttons.plain {
      overflow: visible;
      background: none;
      color: var(--light);
    }
    .buttons.plain.app-color {
      color: color-mix(in srgb, var(--app-color), var(--light) 30%);
    }
    .buttons.plain.danger {
      color: var(--danger-light);
    }
    button {
      all: unset;
      position: relative;
      display: grid;
      place-items: center;
      box-sizing: border-box;
      height: var(--call-button, 3rem);
      min-width: var(--call-button, 3rem);
      cursor: pointer;
    }
    .plain button {
      height: 2.5rem;
      min-width: 2.5rem;
    }
    button.menu {
      min-width: 2rem;
      padding-inline-end: var(--spacing-04);
      border-inline-start: 1px solid var(--light-20);
    }
    button:focus-visible {
      outline: 2px solid var(--accent);
      outline-offset: -2px;
      border-radius: inherit;
    }
    zux-badge {
      position: absolute;
      inset: 0 0 auto auto;
    }
    .title {
      cursor: pointer;
      white-space: nowrap;
    }
  `,
})
export class CallButtonComponent {
  readonly action = input.required<CallAction>();
  readonly hasTitle = input(true);
  /**
   * Not enough by itself: the arrow also needs an action with `getMenu`.
   */
  readonly hasMenu = input(false);
  readonly isPlain = input(false);
  protected readonly menuName = inject(TranslateService).get('CHOOSEDEVICE');

  /**
   * The `aria-label` replaces the content of the button for screen readers, so the count has to be
   * part of it. A title "Chat" with badge 3 gives "Chat, 3"; without a badge, `filter` drops the
   * gap and "Chat" remains.
   */
  protected readonly nameOf = ({ title, badge }: CallAction): string => [title(), badge?.()].filter(Boolean).join(', ');

  /**
   * Shared by the icon and the title, so a click on one also blocks the other. The template does
   * not read it, hence no signal.
   */
  private isPressed = false;

  /** Ignores further clicks until the action is done, so that a double click starts only one recording. */
  protected async press(event: Event): Promise<void> {
    // Test and assignment run without an `await` between them, so a second click cannot slip in.
    if (this.isPressed) return;
    this.isPressed = true;
    try {
      // `await` accepts handlers that return a promise as well as those that return nothing.
      await this.action().handler(event);
    } finally {
      // Runs after a failure too; otherwise one rejected handler would leave the button dead. The
      // error itself still reaches the caller.
      this.isPressed = false;
    }
  }

  protected async openMenu(event: Event): Promise<void> {
    // Must be read before the first `await`: the browser clears `currentTarget` once the event has
    // been dispatched.
    const hostElement = event.currentTarget as Element;
    const contentButtons = await this.action().getMenu?.();
    // No `getMenu` or an empty list opens nothing, for instance after `getDevicesList` has
    // reported an error and returned `[]`.
    if (contentButtons?.length) await showContextMenu(event, { hostElement, contentButtons, placement: 'above' });
  }
}
