/** Shows a component of another part of the client once its code has loaded. If that fails, it offers to try again. */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  type ComponentRef,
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
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/overlays/zux-failure';
import type { ModuleKey } from '@shell/utils/feature';
import { UtilsService } from '@shell/utils/utils.service';

@Component({
  selector: 'app-late-part',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <ng-container #slot />
    @if (hasFailed()) {
      <zux-failure (retry)="show()" />
    } @else if (!part()) {
      <zux-loader class="absolute" />
    }
  `,
  styles: `
    :host {
      display: flex;
      position: relative;
      flex: 1;
      flex-direction: column;
      min-height: 0;
    }
  `,
})
export class LatePartComponent {
  /** The part of the client, as for `lazyLoadFromModule`. */
  readonly module = input.required<ModuleKey>();
  /** The name under which the component is registered. */
  readonly component = input.required<string>();
  /**
   * Values for the shown component, by the names of its inputs. A name that a later object leaves
   * out keeps its last value there.
   */
  readonly inputs = input<Readonly<Record<string, unknown>>>({});
  /** Listening is optional. */
  readonly drawn = output<ComponentRef<object>>();

  protected readonly part = signal<ComponentRef<object> | undefined>(undefined);
  readonly hasFailed = signal(false);
  private readonly slot = viewChild.required('slot', { read: ViewContainerRef });
  private readonly utils = inject(UtilsService);
  private readonly log = inject(LogService);

  constructor() {
    // Follows the slot alone. Without `untracked`, the read of `module()` in `show()` would count
    // too, and a new module would start another load.
    effect(() => {
      this.slot();
      untracked(() => void this.show());
    });
    // `give` reads `inputs()` even while there is no part, so this runs again for new inputs as
    // well as for a new part.
    effect(() => this.give(this.part()));
  }

  /**
   * Loading comes before the lookup, as it is what registers the component under its name. A
   * failed load and an unknown name both end in the `catch`, so the callers need not handle a
   * rejection.
   */
  async show(): Promise<void> {
    this.hasFailed.set(false);
    try {
      await this.utils.lazyLoadFromModule(this.module());
      const component = UtilsService.getComponent(this.component());
      if (!component) throw new Error(`Nothing brings ${this.component()}.`);
      this.slot().clear();
      const part = this.slot().createComponent(component) as ComponentRef<object>;
      // Inputs are set before anybody gets the part, so listeners of `drawn` and its first change
      // detection find them filled.
      this.give(part);
      this.drawn.emit(part);
      this.part.set(part);
    } catch (error) {
      this.log.error(`${this.component()} does not show.`, error);
      this.hasFailed.set(true);
    }
  }

  private give(part?: ComponentRef<object>): void {
    for (const [name, value] of Object.entries(this.inputs())) part?.setInput(name, value);
  }
}
