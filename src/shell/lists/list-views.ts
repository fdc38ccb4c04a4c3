/** Saved views of a list: its filters, order and display under a name, for the user himself or also for others. */
import type { BrokerService } from '@core/data/broker.service';
import type { LogService } from '@core/services/log.service';
import type { TranslateService } from '@core/services/translate.service';
import type { SessionService } from '@core/session/session.service';
import type { DialogService } from '@core/ui/dialog.service';
import { deepCopy } from '@helpers/objects';
import type { CustomView } from '@grid/state/grid-types';
import { CustomView as CustomViewModel } from '@models/custom-view.model';
import { is } from '@models/filters';
import { firstValueFrom } from 'rxjs';
import type { FormThenSave } from '../dialogs/form-then-save';
import type { GridSettings } from './grid-inputs';
import type { ListWork } from './list-work';

/** The settings that a view contains. */
// prettier-ignore
const KEPT = [
  'displayType', 'displaySize', 'sortsAndFilters', 'selectedTags', 'gridState', 'visibleColumns', 'hideUIFields',
  'calendarDateField', 'mapGeolocField', 'kanbanColumnField',
] satisfies (keyof GridSettings)[];

export type Kept = Pick<GridSettings, (typeof KEPT)[number]>;
export type SavedView = CustomView & Kept;

export interface ViewServices {
  broker: Pick<BrokerService, 'delete' | 'getAll' | 'getDefaultSorts' | 'upsert'>;
  dialog: Pick<DialogService, 'confirm'>;
  forms: Pick<FormThenSave, 'open'>;
  log: Pick<LogService, 'error'>;
  session: Pick<SessionService, 'user' | 'userId'>;
  translate: Pick<TranslateService, 'get'>;
}

export interface ViewedList extends GridSettings {
  /** Applies the settings of a view and reads the list again. */
  applySettings(settings: Kept): void;
  /** Called when the views have changed. */
  show(): void;
}

export class ListViews {
  /** All views that the user can apply. */
  all: SavedView[] = [];
  current: SavedView | null = null;
  /** The views could not be read. */
  isBehind = false;
  /** The settings of the page itself. */
  private original: Kept = {};

  constructor(
    private readonly list: ViewedList,
    private readonly services: ViewServices,
    private readonly work: ListWork,
  ) {}

  /** Notes the settings that the page has changed. */
  keepOriginal(names: Iterable<string>): void {
    const set = new Set(names);
    const changed = KEPT.filter((name) => set.has(name)).map((name) => [name, this.list[name]]);
    this.original = { ...this.original, ...Object.fromEntries(changed) };
  }

  /** Reads the views. */
  async update(): Promise<void> {
    const { id: customViewsId, services } = this;
    const { broker } = services;
    this.current = null;
    this.all = [];
    this.isBehind = false;
    if (!customViewsId) return;
    const ofList = is('customViewsId', 'eq', customViewsId);
    // Administrators may read the private views of all their colleagues, too.
    const filters = [
      [ofList, is('public', 'eq', true)],
      [ofList, is('creatorRef', 'eq', services.session.userId)],
    ];
    const options = { collectionName: 'customviews', filters, sorts: broker.getDefaultSorts(), fields: ['*'], limit: -1 };
    const views = await firstValueFrom(broker.getAll({ ...options, noCount: true })).catch((error: unknown) => {
      services.log.error('The views of a list could not be read.', error);
      this.isBehind ||= customViewsId === this.id;
      return [];
    });
    if (customViewsId !== this.id) return;
    // Lists with simple filters can't show those in groups.
    const fits = ({ sortsAndFilters }: SavedView): boolean =>
      this.list.showAdvancedQueryBuilder === true || !sortsAndFilters?.advancedSegments?.length;
    this.all = (views as SavedView[]).filter(fits);
    this.list.show();
  }

  /** Saves the present settings in `view`; without it they become a new view, for which the user is asked a name. */
  async save(view?: CustomView | null): Promise<void> {
    const { session, forms, broker } = this.services;
    const { user: creator, userId } = session;
    const creatorRef = view?.creatorRef ?? userId;
    const saved = await forms.open(
      {
        data: view
          ? { ...view, group: view.group?.filter((id) => id !== creatorRef) }
          : { customViewsId: this.id, creator, creatorRef },
        options: {
          title: view ? 'UPDATEVIEW' : 'SAVEASNEWVIEW',
          height: 'medium',
          showSaveAsFooter: true,
          collectionName: CustomViewModel,
        },
      },
      ({ creator: _creator, ...entered }, _, newId) => {
        const readers = [...((entered['group'] as string[] | null) ?? []), creatorRef];
        const group = [...new Set(readers.filter(Boolean))];
        const kept = Object.fromEntries(KEPT.map((name) => [name, this.list[name]]));
        const record = { ...entered, ...deepCopy(kept), group, _id: view?._id ?? newId() };
        return broker.upsert('customviews', record, undefined, false, !view);
      },
    );
    if (!saved) return;
    const stored = saved;
    this.all = [stored, ...this.all.filter(({ _id }) => _id !== stored._id)];
    this.apply(stored);
  }

  apply(view: SavedView): void {
    this.current = view;
    this.list.applySettings(this.settingsOf(view));
  }

  /** Returns to the settings of the page. */
  reset(): void {
    this.current = null;
    this.list.applySettings(this.settingsOf({}));
  }

  async remove(view: CustomView): Promise<void> {
    const { dialog, translate, broker } = this.services;
    const message = [translate.get('CUSTOMVIEWDELETECONFIRM', { name: view.name ?? '' })];
    if (!view._id || !(await dialog.confirm({ header: 'CUSTOMVIEWS', message, cssClass: 'danger' }))) return;
    const before = this.all;
    this.all = before.filter(({ _id }) => _id !== view._id);
    this.list.show();
    if (!(await this.work.attempt(() => firstValueFrom(broker.delete('customviews', view._id ?? ''))))) this.all = before;
    else if (this.current?._id === view._id) this.reset();
    this.list.show();
  }

  /** The settings of a view. Those that it does not contain are taken from the page. */
  private settingsOf(view: Kept): Kept {
    return Object.fromEntries(KEPT.map((name) => [name, view[name] ?? this.original[name]]));
  }

  /** The name under which views are stored. Lists of missions always have views, as people can hide answers in them. */
  private get id(): string | undefined {
    const { customViewsId, collectionName, isFramed } = this.list;
    return customViewsId ?? (collectionName === 'missions' && !isFramed ? 'missions' : undefined);
  }
}
