/** The tenant's own home page, made of tiles. */
import { Component, type ComponentRef, type OutputRef, computed, inject, input, viewChild } from '@angular/core';
import type { Tile } from '@models/tile.model';
import { LatePartComponent } from '@shell/pages/late-part.component';
import { UtilsService } from '@shell/utils/utils.service';

/** The component that draws tiles; it belongs to the feature of custom apps. */
interface TilesComponent {
  /**
   * Only the two members this page uses are declared here. The click type is taken from
   * `onTileClicked`, so both change together.
   */
  itemClicked: OutputRef<Parameters<UtilsService['onTileClicked']>[0]>;
  refresh(): Promise<void>;
}

@Component({
  selector: 'app-custom-home',
  imports: [LatePartComponent],
  template: '<app-late-part module="@app" component="AppTilesComponent" [inputs]="inputs()" (drawn)="onDrawn($event)" />',
  styles: ':host { display: flex; flex: 1; flex-direction: column; min-height: 0; }',
})
export class CustomHomeComponent {
  readonly tiles = input.required<readonly Tile[]>();
  /** The entries of the user's menu. */
  readonly items = input<readonly unknown[]>([]);

  /**
   * Both inputs travel in one memoised object, so the late part gets a new one only when `tiles`
   * or `items` changes.
   */
  protected readonly inputs = computed(() => ({ tiles: this.tiles(), items: this.items() }));
  private readonly part = viewChild.required(LatePartComponent);
  private readonly utils = inject(UtilsService);
  private drawn?: ComponentRef<TilesComponent>;

  /**
   * After a failed load the late part is asked to show again. While nothing is drawn yet, this
   * ends without doing anything.
   */
  async refresh(): Promise<void> {
    await (this.part().hasFailed() ? this.part().show() : this.drawn?.instance.refresh());
  }

  protected onDrawn(drawn: ComponentRef<object>): void {
    // The compiler can't check this cast, because the component is looked up by its name in the
    // template.
    this.drawn = drawn as ComponentRef<TilesComponent>;
    this.drawn.instance.itemClicked.subscribe((click) => void this.utils.onTileClicked(click));
  }
}
