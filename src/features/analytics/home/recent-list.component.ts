/** The latest records behind a series, each with its figures. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, input, output } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { TranslatePipe } from '@core/services/translate.pipe';
import { TranslateService } from '@core/services/translate.service';
import { relativeTimeFromNow } from '@helpers/dates';
import { designSystemPipes } from '@helpers/format';
import { standardLanguageTag } from '@helpers/locales';
import { getAtPath } from '@helpers/objects';
import { translateStoredText, userDisplayName } from '@helpers/text';
import '@design-system/widgets/zux-avatar';
import type { User } from '@models/user.model';

export interface RecentColumn {
  /** The key of the title. */
  title: string;
  /**
   * Where the value stands in the record; dots lead into nested objects, as in
   * `campaignStats.storesCount`.
   */
  path: string;
  /**
   * Without a type the value is written as a plain number.
   */
  type?: 'percent' | 'date';
}

/**
 * The click is handled on the row, so all its cells react. The button has no handler of its own:
 * its click bubbles up to the row, which lets the keyboard open a record too. Without `canOpen`
 * the button is disabled and the row emits nothing. Rows are tracked by `_id` and headings by
 * title, so both should be unique within a list.
 */
@Component({
  selector: 'app-recent-list',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <table>
      <thead>
        <tr>
          <th scope="col"><ng-content /></th>
          @for (column of columns(); track column.title) {
            <th scope="col">{{ column.title | translate: { smart_count: 2 } }}</th>
          }
        </tr>
      </thead>
      <tbody>
        @for (row of rows(); track row.record._id) {
          <tr [class.opens]="canOpen()" (click)="canOpen() && selected.emit(row.record)">
            <td>
              <button type="button" [disabled]="!canOpen()">
                @if (row.isPerson) {
                  <zux-avatar size="small" [user]="row.record" />
                } @else {
                  <zux-avatar size="small" frame="square" [icon]="row.icon" [color]="row.color" />
                }
                <span dir="auto">{{ row.name }}</span>
              </button>
            </td>
            @for (cell of row.cells; track $index) {
              <td>{{ cell }}</td>
            }
          </tr>
        }
      </tbody>
    </table>
  `,
  styles: `
    :host {
      display: block;
      overflow-x: auto;
    }
    table {
      width: 100%;
      border-collapse: collapse;
      font-size: var(--font-size-14);
      font-variant-numeric: tabular-nums;
    }
    th,
    td {
      padding: var(--spacing-08) var(--spacing-16);
      border-bottom: var(--border-width-01) solid var(--line);
      text-align: end;
      white-space: nowrap;
    }
    th {
      color: var(--ink-soft);
      font-size: var(--font-size-12);
      font-weight: var(--font-weight-700);
    }
    :is(th, td):first-child {
      width: 100%;
      text-align: start;
    }
    tr:last-child td {
      border-bottom: 0;
    }
    .opens,
    .opens button {
      cursor: pointer;
    }
    .opens:hover {
      background: var(--sunken);
    }
    button {
      all: unset;
      display: flex;
      align-items: center;
      gap: var(--spacing-08);
      font-weight: var(--font-weight-700);
      white-space: normal;
    }
    button:focus-visible {
      outline: 2px solid var(--accent);
      outline-offset: 2px;
      border-radius: var(--border-radius-04);
    }
  `,
})
export class RecentListComponent {
  readonly records = input.required<EntityBase[]>();
  /**
   * Their order is also the order of the cells in each row.
   */
  readonly columns = input.required<RecentColumn[]>();
  /** The icon of records that have none of their own. */
  readonly icon = input('campaign');
  /** Whether the client has a page for these records. */
  readonly canOpen = input(true);
  readonly selected = output<EntityBase>();
  private readonly translate = inject(TranslateService);

  protected readonly rows = computed(() => {
    // The result isn't used; reading the signal makes the rows depend on it. Names and figures are
    // written in the user's language, and without this line a new `version` would not cause them
    // to be written again.
    this.translate.version();
    // A record counts as a person as soon as it has the key `username`, whatever its value. `??`
    // passes over null and undefined only, so an empty `title` stays empty and `name` isn't tried.
    return this.records().map((record) => ({
      record,
      isPerson: 'username' in record,
      icon: String(record['processIcon'] ?? this.icon()),
      color: String(record['color'] ?? 'app-color'),
      name:
        'username' in record
          ? userDisplayName(record as User)
          : translateStoredText(String(record['title'] ?? record['name'] ?? '')),
      cells: this.columns().map(({ path, type }) => this.write(getAtPath(record, path), type)),
    }));
  });

  /**
   * Each type treats a missing value in its own way: a date stays blank, a percentage becomes a
   * dash and a plain number becomes 0.
   */
  private write(value: unknown, type: RecentColumn['type']): string {
    if (type === 'date') return value ? relativeTimeFromNow(value as string) : '';
    // `Number.isFinite` doesn't convert, so undefined, null and even the text `'50'` give the
    // dash. A real 0 passes and is written as a percentage.
    if (type === 'percent' && !Number.isFinite(value)) return '–';
    if (type === 'percent') return designSystemPipes.percent.transform(Number(value ?? 0), 0, 100);
    // Groups the digits as the current language does: 1234 reads `1,234` in American English and
    // `1.234` in German.
    return Number(value ?? 0).toLocaleString(standardLanguageTag(this.translate.getCurrentLanguage()));
  }
}
