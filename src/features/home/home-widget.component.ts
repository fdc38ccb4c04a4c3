/** The place of one widget on the home page. If the widget fails, only this place shows an error. */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  type ComponentRef,
  DestroyRef,
  ViewContainerRef,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { LogService } from '@core/services/log.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/cards/placeholder/zux-card-placeholder';
import '@design-system/widgets/overlays/zux-failure';
import type { HomeGridWidgetBase } from '@shell/pages/home-grid-widget';
import type { HomeWidgetDefinition } from '@shell/utils/feature';
import { AskToReload } from '@shell/utils/ask-to-reload';

/** Milliseconds until placeholders are shown, if the code of the widget is still being loaded. */
const PATIENCE = 100;

/**
 * Loads the code of a widget on demand, creates its component in `slot` and keeps that component
 * in step with `inputs`. Loading starts once `isWaiting` is false, and again when `definition`
 * changes. Until the component exists, the template shows placeholders or the error.
 */
@Component({
  selector: 'app-home-widget',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <ng-container #slot />
    @if (hasFailed()) {
      <div class="card">
        <h2>{{ definition().name | translate }}</h2>
        <zux-failure size="small" (retry)="show(!$event.detail)" />
      </div>
    } @else if (!widget() && (isWaiting() || isSlow())) {
      <div class="card">
        @for (row of [1, 2, 3]; track row) {
          <zux-card-placeholder displayType="card-list" />
        }
      </div>
    }
  `,
  styles: `
    :host {
      display: block;
      min-width: 0;
      /* Rows are laid out by the width of the widget, not of the screen. */
      container-type: inline-size;
    }
    /* Hidden while the list is empty, so that no gap remains. */
    :host([hidden]),
    :host:has(zux-grid.none) {
      display: none;
    }
    .card {
      box-sizing: border-box;
      height: 100%;
      padding: var(--spacing-16);
      border-radius: var(--border-radius-08);
      background: var(--surface);
      box-shadow: var(--card-shadow);
    }
    h2 {
      margin: 0;
      font-size: var(--font-size-18);
      font-weight: var(--font-weight-900);
    }
  `,
})
export class HomeWidgetComponent {
  readonly definition = input.required<HomeWidgetDefinition>();
  /** The inputs of the widget's component. */
  readonly inputs = input<Record<string, unknown>>({});

  /** True until another widget has its rows. */
  readonly isWaiting = input(false);
  /** Listening is optional. */
  readonly filled = output<void>();
  /**
   * Updated only when the widget reports `filled`, so a widget that is still loading for the first
   * time does not count as empty.
   */
  readonly isEmpty = signal(false);

  protected readonly widget = signal<ComponentRef<HomeGridWidgetBase> | undefined>(undefined);
  protected readonly hasFailed = signal(false);
  /** Whether loading the code takes so long that placeholders are needed. Afterwards the list draws its own. */
  protected readonly isSlow = signal(false);
  /**
   * `show` reads this only after its `await`, because a required view query throws before the view
   * has been created.
   */
  private readonly slot = viewChild.required('slot', { read: ViewContainerRef });
  private readonly log = inject(LogService);
  private readonly askToReload = inject(AskToReload);
  /**
   * A running import cannot be cancelled, so `show` checks this flag when the code arrives.
   */
  private isGone = false;

  constructor() {
    inject(DestroyRef).onDestroy(() => (this.isGone = true));
    effect(() => {
      this.definition();
      // `show` reads `hasFailed` before its first `await`. Without `untracked` the effect would
      // depend on it, and each failure would start the next attempt.
      if (!this.isWaiting()) untracked(() => void this.show());
    });
    effect(() => {
      const [widget, inputs] = [this.widget(), this.inputs()];
      if (widget) setInputs(widget, inputs);
    });
  }

  /**
   * False until the widget is loaded. The page refreshes places with true only after it has looked
   * for the position again.
   */
  get usesPosition(): boolean {
    return this.widget()?.instance.usesPosition === true;
  }

  /**
   * True until the widget is loaded, so that the page does not take a missing component for one
   * without a list.
   */
  hasList(): boolean {
    return this.widget()?.instance.hasList !== false;
  }

  /**
   * After a failure this loads the code again instead. Before the widget exists there is nothing
   * to refresh, and the promise simply resolves.
   */
  async refresh(isPulled: boolean): Promise<void> {
    if (this.hasFailed()) return this.show();
    await this.widget()?.instance.refresh(isPulled);
  }

  create(): unknown {
    return this.widget()?.instance.onCreate();
  }

  protected async show(isQuiet = false): Promise<void> {
    const definition = this.definition();
    // Must be read before the next line resets the flag. Only a repeated attempt that is not quiet
    // asks for a reload when loading the code fails again.
    const isRetry = this.hasFailed() && !isQuiet;
    this.hasFailed.set(false);
    const patience = setTimeout(() => this.isSlow.set(true), PATIENCE);
    try {
      const component = await definition.load().catch((error: unknown) => {
        if (isRetry) void this.askToReload.ask();
        throw error;
      });
      // If `definition` changed from A to B during the import, the late code of A is dropped here,
      // and the call for B fills the slot. The `finally` block still runs.
      if (this.isGone || definition !== this.definition()) return;
      this.slot().clear();
      const widget = this.slot().createComponent(component);
      // Set before the first change detection of the new component, so that it starts with its
      // values. The effect in the constructor passes on later changes.
      setInputs(widget, this.inputs());
      widget.instance.filled.subscribe(() => {
        // Set before `filled` is emitted, so that listeners already read the new value.
        this.isEmpty.set(widget.instance.isEmpty);
        this.filled.emit();
      });
      this.widget.set(widget);
    } catch (error) {
      this.log.error(`The widget ${definition.name} does not show.`, error);
      this.hasFailed.set(true);
      // Widgets that wait for this one can start.
      this.filled.emit();
    } finally {
      // Code that arrives within 100 ms stops the timer in time, and no placeholders flash up.
      clearTimeout(patience);
    }
  }
}

/**
 * A name that is missing from a later record is not reset: the component keeps the value it got
 * before.
 */
function setInputs(widget: ComponentRef<HomeGridWidgetBase>, inputs: Record<string, unknown>): void {
  for (const [name, value] of Object.entries(inputs)) widget.setInput(name, value);
}
