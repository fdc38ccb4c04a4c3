/*
 * Gives a list named views: a saved copy of the settings in KEPT that can be applied again,
 * changed or deleted. Beneath each view lie the settings that `keepOriginal` took from the page;
 * they fill what a view leaves open and come back on a reset, so they have to be noted before a
 * view is applied. Applying goes through `applySettings`, which a subclass provides. Saving and
 * deleting update `customViews` here, without reading the views again.
 */
import { Directive, inject } from '@angular/core';
import { SessionService } from '@core/session/session.service';
import { deepCopy } from '@design-system/foundation/helpers/objects';
import type { CustomView } from '@grid/state/grid-types';
import { CustomView as CustomViewModel } from '@models/custom-view.model';
import { firstValueFrom } from 'rxjs';
import { FormThenSave } from '../dialogs/form-then-save';
import { GridBulk } from './grid-bulk';
import type { GridSettings } from './grid-inputs';

/** What a view keeps of a list. */
const KEPT = [
  ...(['displayType', 'displaySize', 'sortsAndFilters', 'selectedTags', 'gridState', 'visibleColumns', 'hideUIFields'] as const),
  ...(['calendarDateField', 'mapGeolocField', 'kanbanColumnField'] as const),
] satisfies (keyof GridSettings)[];

type Kept = Pick<GridSettings, (typeof KEPT)[number]>;
type SavedView = CustomView & Kept;

/** Views of a list: how it was narrowed, sorted and shown, saved under a name, for oneself or for others, too. */
@Directive()
export abstract class GridViews extends GridBulk {
  customViews: SavedView[] = [];
  customView: SavedView | null = null;

  private readonly viewForm = inject(FormThenSave);
  private readonly session = inject(SessionService);
  /** How the page itself shows the list. */
  private original: Kept = {};

  /** Takes these settings over and reads the list again. */
  protected abstract applySettings(settings: Kept): void;

  /** The page has set these. */
  protected keepOriginal(names: Iterable<string>): void {
    // Names outside KEPT are dropped, and the values are read from the fields now, so the page's
    // own must still be in them. After a call with displayType, a later one with sortsAndFilters
    // leaves the noted displayType as it was.
    const set = new Set(names);
    const changed = KEPT.filter((name) => set.has(name)).map((name) => [name, this[name]]);
    this.original = { ...this.original, ...Object.fromEntries(changed) };
  }

  async updateCustomViews(): Promise<void> {
    const { viewsId: customViewsId, broker } = this;
    // Emptied before reading, so that views of a former id do not stay while the new ones are on
    // their way.
    this.customView = null;
    this.customViews = [];
    if (!customViewsId) return;
    const filters = [[{ field: 'customViewsId', operator: { _id: 'eq' }, value: customViewsId }]];
    const options = { collectionName: 'customviews', filters, sorts: broker.getDefaultSorts(), fields: ['*'], limit: -1 };
    // A failed read is logged and counts as no views; the list itself goes on.
    const views = await firstValueFrom(broker.getAll({ ...options, noCount: true })).catch((error: unknown) => {
      this.log.error('The views of a list could not be read.', error);
      return [];
    });
    // The id may have changed during the read, and a late answer would put the views of another
    // list here.
    if (this.isDestroyed || customViewsId !== this.viewsId) return;
    this.customViews = views as unknown as SavedView[];
    this.show();
  }

  /** `view`: the one to bring up to date; without it a new one is asked for. */
  async onCustomViewSaved(view?: SavedView | null): Promise<void> {
    const { user: creator, userId: creatorRef } = this.session;
    const saved = await this.viewForm.open(
      {
        data: view ?? { customViewsId: this.viewsId, creator, creatorRef },
        options: {
          ...{ title: view ? 'UPDATEVIEW' : 'SAVEASNEWVIEW', height: 'medium', showSaveAsFooter: true },
          collectionName: CustomViewModel,
        },
      },
      ({ creator: _creator, ...entered }) => {
        // Whoever saves stays among the readers: a group of a, b, a saved by b becomes a, b. A
        // missing user id is filtered out.
        const readers = [...((entered['group'] as string[] | null) ?? []), creatorRef];
        const group = [...new Set(readers.filter(Boolean))];
        // The present settings are spread after the form's values and win over those of the view
        // being updated. `kept` shares its values with the list, hence the deep copy.
        return this.broker.upsert('customviews', { ...entered, ...deepCopy(this.kept), group });
      },
    );
    if (!saved) return;
    const stored = saved as unknown as SavedView;
    // An updated view moves to the top instead of standing there twice.
    this.customViews = [stored, ...this.customViews.filter(({ _id }) => _id !== stored._id)];
    this.onCustomViewLoaded(stored);
  }

  onCustomViewLoaded(view: SavedView): void {
    this.customView = view;
    // Every name in KEPT is handed over, so nothing of the view before remains. Only null and
    // undefined fall back to the page's value; false or an empty list in a view holds.
    this.applySettings(Object.fromEntries(KEPT.map((name) => [name, view[name] ?? this.original[name]])));
  }

  onCustomViewReset(): void {
    this.customView = null;
    this.applySettings(Object.fromEntries(KEPT.map((name) => [name, this.original[name]])));
  }

  async onCustomViewRemoved(view: SavedView): Promise<void> {
    const message = this.translate.get('CUSTOMVIEWDELETECONFIRM', { name: view.name ?? '' });
    if (!view._id || !(await this.dialog.confirm({ header: 'CUSTOMVIEWS', message }))) return;
    const before = this.customViews;
    // Taken off before the backend has answered. The filter makes a new array, so `before` still
    // has the view and can be put back if deleting fails.
    this.customViews = before.filter(({ _id }) => _id !== view._id);
    this.show();
    if (!(await this.attempt(() => firstValueFrom(this.broker.delete('customviews', view._id))))) this.customViews = before;
    else if (this.customView?._id === view._id) this.onCustomViewReset();
    this.show();
  }

  /** Missions always have views: their answers can be hidden there. */
  private get viewsId(): string | undefined {
    return this.customViewsId ?? (this.collectionName === 'missions' && !this.isFramed ? 'missions' : undefined);
  }

  protected get kept(): Kept {
    return Object.fromEntries(KEPT.map((name) => [name, this[name]]));
  }
}
