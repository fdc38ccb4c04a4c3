/** The tenant's own home: the tiles that it has put together. */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  type ComponentRef,
  type OutputRef,
  ViewContainerRef,
  effect,
  inject,
  input,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { LogService } from '@core/services/log.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-loader';
import type { Tile } from '@models/tile.model';
import { UtilsService } from '@shell/utils/utils.service';

/** Draws tiles; the feature of custom pages brings it. */
interface TilesComponent {
  itemClicked: OutputRef<Parameters<UtilsService['onTileClicked']>[0]>;
  refresh(): Promise<void>;
}

@Component({
  selector: 'app-custom-home',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <ng-container #slot />
    @if (hasFailed()) {
      <p role="alert">{{ 'ERROR' | translate }}</p>
      <zux-button color="light" (click)="show()">{{ 'TRYAGAIN' | translate }}</zux-button>
    } @else if (!drawn()) {
      <zux-loader class="absolute" />
    }
  `,
  styles: ':host { display: flex; position: relative; flex: 1; flex-direction: column; min-height: 0; }',
})
export class CustomHomeComponent {
  readonly tiles = input.required<readonly Tile[]>();
  /** The entries of the user's menu. */
  readonly items = input<readonly unknown[]>([]);

  protected readonly drawn = signal<ComponentRef<TilesComponent> | undefined>(undefined);
  protected readonly hasFailed = signal(false);
  private readonly slot = viewChild.required('slot', { read: ViewContainerRef });
  private readonly utils = inject(UtilsService);
  private readonly log = inject(LogService);

  constructor() {
    effect(() => {
      this.slot();
      untracked(() => void this.show());
    });
    effect(() => {
      this.drawn()?.setInput('tiles', this.tiles());
      this.drawn()?.setInput('items', this.items());
    });
  }

  async refresh(): Promise<void> {
    await (this.hasFailed() ? this.show() : this.drawn()?.instance.refresh());
  }

  protected async show(): Promise<void> {
    this.hasFailed.set(false);
    try {
      await this.utils.lazyLoadFromModule('@app');
      const component = UtilsService.getComponent('AppTilesComponent');
      if (!component) throw new Error('Nothing draws tiles.');
      this.slot().clear();
      const drawn = this.slot().createComponent(component) as ComponentRef<TilesComponent>;
      drawn.instance.itemClicked.subscribe((click) => void this.utils.onTileClicked(click));
      this.drawn.set(drawn);
    } catch (error) {
      this.log.error('The tiles do not show.', error);
      this.hasFailed.set(true);
    }
  }
}
