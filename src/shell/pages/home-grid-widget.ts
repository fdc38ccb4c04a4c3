/**
 * A widget of the home page: one kind of work as a short list in a frame, or as a full list where its page has nothing
 * else. A widget says in `init` which rows it shows, and what a tap on one does; the rest is here.
 *
 *     @Component({ selector: 'app-notes-grid', imports: [AppGridComponent], schemas: WIDGET_SCHEMAS, template: WIDGET_TEMPLATE })
 *     export class NotesGridComponent extends HomeGridWidgetBase { … }
 */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Directive,
  type OnInit,
  computed,
  effect,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import type { Position } from '@core/services/position';
import type { UsageEventName } from '@core/services/event-tracking.service';
import '@design-system/foundation/components/zux-icon-button';
import type { Filters } from '@models';
import { AppGridComponent } from '../lists/app-grid.component';
import type { GridSettings, Row } from '../lists/grid-inputs';
import { PagePart } from './page-part';

export const WIDGET_SCHEMAS = [CUSTOM_ELEMENTS_SCHEMA];
export const WIDGET_TEMPLATE = `
  @if (settings(); as given) {
    <app-grid
      #grid
      style="height: 100%"
      [class.device]="isDevice"
      [settings]="given"
      (selected)="$event && open($event)"
      (headingClicked)="onHeadingClicked()"
      (frameExpanded)="onFrameExpanded($event === true)"
      (dataLoaded)="onDataLoaded($event); filled.emit()"
      (dataUpdated)="filled.emit()"
      (pulled)="onPulled()"
    >
      @if (createText(); as text) {
        <zux-icon-button icon="plus"
          slot="heading-end"
          [attr.aria-label]="translate.get(text)"
          (click)="onCreate()" />
      }
    </app-grid>
  }
`;

/** The user's position and the filter for things near it. Both are empty when the position is not known. */
export interface AroundMe {
  filters: Filters;
  position: Pick<Position, 'latitude' | 'longitude'> | null;
}

@Directive({ host: { '[class.isFramed]': 'isFramed()', style: 'display: block; height: 100%' } })
export abstract class HomeGridWidgetBase extends PagePart implements OnInit {
  readonly isFramed = input(true);
  /** True in the column of the home page, where the use of widgets is reported. */
  readonly isWidget = input(false);
  readonly gridDisplayType = input<string>();
  /** Shows only what belongs to the user's store. */
  readonly hasStore = input(false);
  readonly useAdvancedFilters = input(false);
  readonly editable = input(false);
  readonly modalHost = input<Element | null>();
  readonly aroundMe = input<AroundMe>();
  /** Emitted when the rows have been read. Listening is optional. */
  readonly filled = output<void>();

  /** True for lists that begin with what is near. They are read again for each position. */
  readonly usesPosition: boolean = false;
  protected readonly grid = viewChild(AppGridComponent);
  protected readonly isWeb = this.coreConfig.isWeb();
  /** The widget is shown in a picture of a phone. */
  protected readonly isDevice = this.el.nativeElement.classList.contains('device');
  protected readonly permissions = this.authentication.getPermissions();
  protected readonly sorts = this.utils.getDefaultSorts();
  protected readonly isInit = signal(false);

  /** The settings of the list, as `init` sets them. */
  protected readonly list = signal<GridSettings | undefined>(undefined);
  /** The progress below the heading, from 0 to 100. */
  protected readonly progress = signal<number | undefined>(undefined);
  /** The key of the text for the button beside the heading, where the widget has one. */
  protected readonly createText = signal<string | undefined>(undefined);
  protected readonly defaultDisplayType: string = 'card-list';

  protected readonly settings = computed<GridSettings | undefined>(() => {
    const list = this.list();
    if (!list) return undefined;
    this.translate.version();
    const isFramed = this.isFramed();
    return {
      displayType: this.gridDisplayType() || this.defaultDisplayType,
      modalHost: this.modalHost(),
      isFramed,
      showSearch: !isFramed,
      showSearchInModal: true,
      progress: this.progress(),
      ...list,
      heading: list.heading && this.translate.get(list.heading),
    };
  });

  constructor() {
    super();
    let isFirst = true;
    // When the position changes, `init` sets new filters, and with them the list is read again.
    effect(() => {
      this.aroundMe();
      if (!isFirst && this.usesPosition) untracked(() => void this.init());
      isFirst = false;
    });
  }

  ngOnInit(): void {
    this.init()
      .then(() => this.isInit.set(true))
      .catch((error: unknown) => this.log.error('A widget could not begin.', error));
  }

  /** Opens a row. It stays marked as long as the opened modal is there, and afterwards its card is read again. */
  protected async open(row: Row): Promise<void> {
    const opening = this.onSelected(row);
    if (!(opening instanceof Promise)) return;
    try {
      await opening;
    } finally {
      this.grid()?.clearSelection(true);
      if (this.isFramed()) this.utils.readAgain$.emit({ place: this.el.nativeElement, isOld: true });
    }
  }

  // For widgets to override

  async init(): Promise<void> {}

  protected onSelected(_row: Row): unknown {
    return undefined;
  }

  /** Called when the heading has opened the full list, unless the widget sets `headerClickFn`. */
  protected onHeadingClicked(): void {}

  protected onFrameExpanded(_isExpanded: boolean): void {}

  protected onDataLoaded(_rows: Row[]): void {}

  protected onPulled(): void {}

  onCreate(): unknown {
    return undefined;
  }

  // Called by the page

  /** Reads the rows again. `isPulled` is true when the user has asked for it. */
  async refresh(_isPulled?: boolean): Promise<unknown> {
    return this.grid()?.refresh();
  }

  getData(): Row[] {
    return this.grid()?.getData() ?? [];
  }

  get hasList(): boolean {
    return this.grid() !== undefined;
  }

  get isEmpty(): boolean {
    return this.grid()?.getData().length === 0;
  }

  remove(row?: Row): void {
    if (row) this.grid()?.remove(row);
  }

  // Called by widgets

  protected clearInAppBadge(path: [page: string, tab?: string]): void {
    this.utils.clearInAppBadge(path).catch((error: unknown) => this.log.error('The badge stays.', error));
  }

  /** Reports that a frame was opened or closed. The usage event has the name of the widget, such as "widgetTasks". */
  protected trackFrame(widget: 'widgetRequests' | 'widgetTasks' | 'widgetMissions', isExpanded: boolean): void {
    const event: UsageEventName = `${widget} ${isExpanded ? 'Extend' : 'Minimize'}`;
    if (this.isWidget()) this.eventTracking.trackEvent(event);
  }
}
