/** A list that pages describe as a record: what it holds, how its rows stay current, and what can be done with them. */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  DestroyRef,
  type OnInit,
  computed,
  inject,
  input,
  output,
  viewChild,
} from '@angular/core';
import { TranslateService } from '@core/services/translate.service';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import type { Observable } from 'rxjs';
import { AppGridComponent } from '../grid/app-grid.component';
import type { GridSettings, Row } from '../grid/grid-inputs';
import { type RowUpdate, keepCurrent } from './live-rows';

export interface LiveList {
  /** `heading` is the key of a text. */
  settings: GridSettings;
  /** What can be done with a row. */
  rowActions?(grid: () => AppGridComponent): GridSettings['secondaryActions'];
  /** By which events rows come, change and go. */
  liveRows?: Observable<RowUpdate>[];
  onSelected?(row: Row, list: AppGridComponent): unknown;
  onHeadingClicked?(): unknown;
  create?: { text: string; handler(): unknown };
}

@Component({
  selector: 'app-live-list',
  imports: [AppGridComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-grid
      [settings]="settings()"
      (selected)="$event && list().onSelected?.($event, grid())"
      (headingClicked)="list().onHeadingClicked?.()"
      (dataLoaded)="dataLoaded.emit($event)"
    >
      @if (list().create; as create) {
        <zux-button
          slot="heading-end"
          shape="circular"
          fill="transparent"
          color="app-color"
          [attr.aria-label]="translate.get(create.text)"
          (click)="create.handler()"
        >
          <zux-icon name="plus" />
        </zux-button>
      }
    </app-grid>
  `,
  styles: `
    :host {
      display: block;
      min-width: 0;
    }
    /* A list that hides while it is empty leaves no gap. */
    :host:has(zux-grid.none) {
      display: none;
    }
  `,
})
export class LiveListComponent implements OnInit {
  readonly list = input.required<LiveList>();
  readonly dataLoaded = output<Row[]>();
  readonly grid = viewChild.required(AppGridComponent);
  protected readonly translate = inject(TranslateService);
  private readonly destroyed = inject(DestroyRef);

  protected readonly settings = computed<GridSettings>(() => {
    const { settings, rowActions } = this.list();
    this.translate.version();
    const secondaryActions = rowActions?.(() => this.grid());
    return { ...settings, secondaryActions, heading: settings.heading && this.translate.get(settings.heading) };
  });

  ngOnInit(): void {
    const following = keepCurrent(() => this.grid(), this.list().liveRows ?? []);
    this.destroyed.onDestroy(() => following.unsubscribe());
  }

  refresh(): Promise<unknown> {
    return this.grid().refresh();
  }
}
