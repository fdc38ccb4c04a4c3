/** The pages or tiles of a custom app as a list. Its author chooses them, drags them to another place, and changes them by their menus. */
import {
  type AfterViewInit,
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  ElementRef,
  type OnDestroy,
  inject,
  input,
  output,
  viewChild,
} from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import { DialogService } from '@core/ui/dialog.service';
import '@design-system/foundation/components/zux-icon';
import type { ButtonConfig } from '@helpers/actions';
import { makeSortable } from '@helpers/sortable';

/**
 * One row of the list. The id has to be unique among the entries: it tracks the row, and the
 * outputs hand it back to the parent.
 */
export interface Entry {
  id: string;
  title: string;
  note?: string;
  /**
   * Without an icon the row shows "layout".
   */
  icon?: string;
  /**
   * Takes the place of the icon if it is given.
   */
  photo?: string;
  /** Whether only some roles see the page or tile. */
  isLocked?: boolean;
  /** Whether there are steps behind the page or tile: then a button opens them. */
  hasFlow?: boolean;
}

/**
 * The list keeps no order or choice of its own. It reports what the user does, and the parent
 * answers with new entries or another chosen id. Rows are tracked by id, so an entry that moves
 * keeps its element.
 */
@Component({
  selector: 'app-entry-list',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <ul #list>
      @for (entry of entries(); track entry.id) {
        <li [class.chosen]="entry.id === chosen()" [attr.data-id]="entry.id">
          @if (sortable()) {
            <button class="grip" type="button" [attr.aria-label]="('MOVEENTRY' | translate) + ': ' + entry.title">
              <zux-icon name="drag" size="small" />
            </button>
          }
          <button
            class="open"
            type="button"
            [attr.aria-current]="entry.id === chosen() || null"
            (click)="selected.emit(entry.id)"
          >
            @if (entry.photo) {
              <img [src]="entry.photo" alt="" />
            } @else {
              <span class="icon"><zux-icon [name]="entry.icon || 'layout'" size="small" /></span>
            }
            <span class="words">
              <strong dir="auto">{{ entry.title }}</strong>
              <small>{{ entry.note }}</small>
            </span>
            @if (entry.isLocked) {
              <zux-icon name="lock" size="small" [attr.aria-label]="'FORSOMEROLES' | translate" />
            }
          </button>
          @if (entry.hasFlow) {
            <button
              type="button"
              class="tool flow"
              [attr.aria-label]="('ACTIONS' | translate) + ': ' + entry.title"
              (click)="flowOpened.emit(entry.id)"
            >
              <zux-icon name="workflow" size="small" />
            </button>
          }
          @if (menuOf(); as menu) {
            <button
              type="button"
              class="tool"
              aria-haspopup="menu"
              [attr.aria-label]="('MORE' | translate) + ': ' + entry.title"
              (click)="openMenu($event, menu(entry.id))"
            >
              <zux-icon name="more" size="small" />
            </button>
          }
        </li>
      }
    </ul>
  `,
  styleUrl: './entry-list.component.css',
})
export class EntryListComponent implements AfterViewInit, OnDestroy {
  readonly entries = input.required<readonly Entry[]>();
  readonly chosen = input<string>();
  /**
   * Shows the grips. Dragging starts at a grip only, so without them the rows stay where they are.
   */
  readonly sortable = input(false);
  /**
   * Called for an entry when its menu button is pressed, so the menu fits the state at that
   * moment. Without this function the button is not shown.
   */
  readonly menuOf = input<(id: string) => ButtonConfig[]>();
  readonly selected = output<string>();
  readonly flowOpened = output<string>();
  /**
   * The old and new position of a dragged row; the parent applies them to its own data.
   */
  readonly moved = output<{ from: number; to: number }>();

  private readonly dialog = inject(DialogService);
  private readonly list = viewChild.required<ElementRef<HTMLElement>>('list');
  private sorting?: { destroy(): void };

  /**
   * Waits for the view, because the list element does not exist earlier. The element stays while
   * its rows change, so setting this up once is enough.
   */
  ngAfterViewInit(): void {
    this.sorting = makeSortable(this.list().nativeElement, {
      // Blocks of the palette can be dropped into the list, too.
      draggable: 'li',
      handle: '.grip',
      group: 'fields',
      // Only passes the positions on; the entries themselves are not changed here.
      onDrop: ({ indexFrom: from, indexTo: to }) => this.moved.emit({ from, to }),
    });
  }

  ngOnDestroy(): void {
    // Nothing has been set up if the component is destroyed before its view was ready.
    this.sorting?.destroy();
  }

  protected openMenu(event: Event, buttons: ButtonConfig[]): void {
    // Reads currentTarget at once, because the browser clears it after the event has been handled.
    // The menu needs the pressed button as its anchor.
    void this.dialog.actionsheet({ buttons }, event.currentTarget as Element, event);
  }
}
