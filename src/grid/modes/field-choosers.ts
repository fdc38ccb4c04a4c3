/**
 * The answer that decides where a record stands on the map, in the calendar or in which column of the board. By default
 * this is the first question with a fitting type. When the user chooses another one, the page is told.
 */
import { nothing } from 'lit';
import { lateElement } from '@design-system/cards/late-element';
import { isWebHost } from '@helpers/device';
import { isDateLikeField } from '@helpers/conditions/field-kinds';
import { FormFieldType } from '@helpers/field-types';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { isKanbanColumnField } from '@forms/rules/filter-form';
import type { FormField } from '@models/form-field';
import type { ZuxGridComponent } from '../zux-grid';
import { firstField, isPerson } from './board-columns';
import { isPlaceField } from './map-places';

type Name = 'mapGeolocField' | 'calendarDateField' | 'kanbanColumnField';
type Fields = Pick<ZuxGridComponent, 'campaignFields' | 'customModel' | 'kanbanColumns' | Name>;

const FITS: Record<Name, (field: FormField) => boolean> = {
  mapGeolocField: isPlaceField,
  calendarDateField: isDateLikeField,
  kanbanColumnField: isKanbanColumnField,
};
const MODES: Record<string, { name: Name; className: string; placeholder: string } | undefined> = {
  'card-map': { name: 'mapGeolocField', className: 'map-field', placeholder: 'CHOOSEPLACEFIELD' },
  calendar: { name: 'calendarDateField', className: 'date-field', placeholder: 'CHOOSEDATEFIELD' },
  kanban: { name: 'kanbanColumnField', className: 'kanban-column-field', placeholder: 'CHOOSECOLUMNFIELD' },
};

/** The fitting questions of a campaign or, without any, those of a dataset. */
function fieldsFor({ campaignFields, customModel }: Fields, name: Name): FormField[] {
  const ofForm = (campaignFields ?? []) as FormField[];
  // The client's own models have no `_id`. Their fields are offered only for the map.
  const ofDataset = (customModel?._id || name === 'mapGeolocField' ? (customModel?.formFields ?? []) : []) as FormField[];
  const fitting = ofForm.filter(FITS[name]);
  return fitting.length ? fitting : ofDataset.filter((field) => !field.name.startsWith('_') && FITS[name](field));
}

export const chosenField = (list: Fields, name: Name): string | undefined =>
  list[name] ?? firstField(fieldsFor(list, name))?.name;

/** Whether the board has columns of its own, or can get some, as no field except for people could give it columns. */
export const hasOwnColumns = (list: Fields): boolean =>
  !!list.kanbanColumns && (list.kanbanColumns.length > 0 || fieldsFor(list, 'kanbanColumnField').every(isPerson));

/** Whether the calendar goes by a date without a time. */
export const hasWholeDays = (list: Fields): boolean =>
  fieldsFor(list, 'calendarDateField').find(({ name }) => name === chosenField(list, 'calendarDateField'))?.type ===
  FormFieldType.date;

export const hasFieldFor = (list: Fields, name: Name): boolean => !!chosenField(list, name);

export function renderFieldChooser(grid: ZuxGridComponent) {
  const mode = MODES[grid.displayType];
  const fields = mode && !grid.isFramed ? fieldsFor(grid, mode.name) : [];
  const isOwn = grid.displayType === 'kanban' && hasOwnColumns(grid);
  const isWeb = isWebHost(grid);
  // On a phone the chooser takes too much room where there is nothing to choose.
  if (!mode || fields.length < (isOwn || isWeb ? 1 : 2)) return nothing;
  const { name, className, placeholder } = mode;
  const properties = {
    className: `field-chooser ${className} inline`,
    size: isWeb ? 'medium' : 'large',
    displayType: 'card-list',
    entityType: 'formfield',
    isLocal: true,
    idOnly: true,
    // Clearing the field goes back to the board's own columns.
    clearable: isOwn,
    forceHideSearch: true,
    hasIconPrefix: false,
    disableSingleDeselection: !isOwn,
    placeholder: translateKey(placeholder),
    values: fields.map((field) => ({ _id: field.name, title: translateStoredText(translateKey(field.title ?? field.name)) })),
    value: isOwn ? grid[name] : chosenField(grid, name),
  };
  const inputChanged = (event: CustomEvent<string | null>): void => {
    event.stopPropagation();
    chooseField(grid, name, event.detail ?? undefined);
  };
  const stop = (event: Event): void => event.stopPropagation();
  return lateElement('zux-form-autocomplete', properties, {
    listeners: { inputChanged, fetchData: stop, validityChanged: stop },
  });
}

export function chooseField(grid: ZuxGridComponent, name: Name, field?: string): void {
  if (grid[name] === field) return;
  grid[name] = field;
  grid.emit(`${name}Changed`, field);
  // The visible days have other records by another date.
  if (name === 'calendarDateField') grid.paging.load();
}
