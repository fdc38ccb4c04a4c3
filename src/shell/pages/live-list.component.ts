/** A list that pages describe with an object: its content and the actions on its rows. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, effect, inject, input, output, untracked, viewChild } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { TranslateService } from '@core/services/translate.service';
import type { EntityAction } from '@helpers/actions';
import type { Observable } from 'rxjs';
import type { Raising } from '@design-system/foundation/zux-element';
import { AppGridComponent, type BoardEvents } from '../lists/app-grid.component';
import type { GridSettings, Row } from '../lists/grid-inputs';
import type { ChosenRecords } from '../lists/list-choice';
import { UtilsService } from '../utils/utils.service';
import '@design-system/foundation/components/zux-icon-button';

export interface BulkAction {
  /** The key of a text. */
  text: string;
  icon?: string;
  /**
   * Runs the action. Answers the records that are still to be done, which stay chosen when the list is read again; null when
   * nothing was done.
   */
  work(chosen: ChosenRecords): Promise<Row[] | null>;
}

export interface LiveList {
  /** `heading` is the key of a text. */
  settings: GridSettings;
  /** The actions on a row. */
  rowActions?(grid: () => AppGridComponent): GridSettings['secondaryActions'];
  /** The actions on everything that is chosen. Without them rows can't be chosen. */
  bulkActions?: BulkAction[];
  /** Rows to show with their changes at once: before those are saved, or where they are saved elsewhere. */
  changed?: Observable<Row>;
  /** Rows that no longer belong in the list, where it does not notice that by itself. */
  gone?: Observable<Row>;
  onSelected?(row: Row, list: AppGridComponent): unknown;
  onHeadingClicked?(): unknown;
  create?: { text: string; handler(): unknown };
}

/** On the phone a tap opens a record. Choosing several is possible on the desktop only. */
const OPENING = { multiple: false, keepSelection: false, showGlobalActions: false } satisfies GridSettings;

/** Listening is optional: pages use the events that they need. */
@Component({
  selector: 'app-live-list',
  imports: [AppGridComponent],
  host: { '[class.whole]': 'settings().scrollable' },
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-grid
      [class.whole]="settings().scrollable"
      [settings]="settings()"
      (selected)="$event && list().onSelected?.($event, grid())"
      (headingClicked)="list().onHeadingClicked?.()"
      (dataLoaded)="dataLoaded.emit($event)"
      (dataUpdated)="dataUpdated.emit($event)"
      (loadingChanged)="loadingChanged.emit($event)"
    >
      @if (list().create; as create) {
        <zux-icon-button slot="heading-end" color="app-color" icon="plus" [text]="create.text" (click)="create.handler()" />
      }
      <ng-content />
    </app-grid>
  `,
  styles: `
    :host {
      display: block;
      min-width: 0;
    }
    /* Fills the whole page: the rows scroll and not the page. */
    :host(.whole),
    .whole {
      height: 100%;
    }
    /* A list that is hidden while it is empty leaves no gap. */
    :host:has(zux-grid.none) {
      display: none;
    }
  `,
})
export class LiveListComponent {
  readonly list = input.required<LiveList>();
  readonly dataLoaded = output<Row[]>();
  /** Emitted when rows were added, changed or removed without reading the list again. */
  readonly dataUpdated = output<Row[]>();
  readonly loadingChanged = output<boolean>();
  readonly grid = viewChild.required(AppGridComponent);
  protected readonly translate = inject(TranslateService);
  private readonly utils = inject(UtilsService);
  private readonly isWeb = inject(CoreConfigService).isWeb();

  protected readonly settings = computed<GridSettings>(() => {
    const { settings, rowActions, bulkActions, onSelected } = this.list();
    this.translate.version();
    const secondaryActions = rowActions?.(() => this.grid());
    const heading = settings.heading && this.translate.get(settings.heading);
    const globalActions = bulkActions?.map((action) => this.onAll(action));
    const isOpening = (onSelected && !this.isWeb) || (bulkActions?.length === 0 && !settings.editable);
    return { ...settings, ...(isOpening && OPENING), secondaryActions, globalActions, heading };
  });

  constructor() {
    effect((onCleanup) => {
      const { changed, gone } = this.list();
      const following = [
        changed?.subscribe((row) => untracked(() => this.grid().update(row))),
        gone?.subscribe((row) => untracked(() => this.grid().remove(row))),
      ];
      onCleanup(() => following.forEach((one) => one?.unsubscribe()));
    });
  }

  refresh(): Promise<unknown> {
    return this.grid().refresh();
  }

  private onAll({ text, icon, work }: BulkAction): EntityAction<ChosenRecords> {
    return {
      icon,
      text: () => this.translate.get(text),
      handler: async (chosen) => {
        try {
          const left = await work(chosen);
          if (left) this.grid().choose(left);
        } catch (error) {
          await this.utils.showGenericError(error);
        }
      },
    };
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'app-live-list': Raising<HTMLElement, BoardEvents & { changeStatus: { item: Row; status: string }; play: Row }>;
  }
}
