/** Shows the list as a calendar, which asks the page for the records of the visible days. */
import { lateElement } from '@design-system/cards/late-element';
import type { GridItem } from '../state/grid-types';
import type { ZuxGridComponent } from '../zux-grid';
import { chooseField, chosenField, hasFieldFor, hasWholeDays } from './field-choosers';
import type { CalendarSlot, ZuxGridCalendarComponent } from './zux-grid-calendar';

/**
 * A date field set on the grid is enough here, even if no question fits it; otherwise the first
 * date-like question counts. With neither, the calendar mode isn't used.
 */
export const isCalendar = (grid: ZuxGridComponent): boolean =>
  grid.displayType === 'calendar' && !grid.isFramed && hasFieldFor(grid, 'calendarDateField');

export function renderCalendar(grid: ZuxGridComponent) {
  const { shown: events, entityType, editable, calendarPreventMove, suffix, calendarDefaultView } = grid;
  // A `customModel` without an `_id` is one of the client's own and is left out. Entries can be
  // moved only if the list is editable and `calendarPreventMove` is not set.
  const properties = {
    events,
    entityType,
    customModel: grid.customModel?._id ? grid.customModel : undefined,
    suffix,
    calendarDefaultView,
    editable: editable && !calendarPreventMove,
    dateField: chosenField(grid, 'calendarDateField'),
    dateEndField: grid.calendarDateEndField,
    wholeDays: hasWholeDays(grid),
    timeZone: grid.calendarTimezone,
    durationField: grid.calendarDurationField ?? 'duration',
    durationFieldUnit: grid.calendarDurationFieldUnit,
    slotDuration: grid.calendarSlotDuration ?? '00:30:00',
    openingHours: grid.calendarOpeningHours,
    expandRows: grid.calendarExpandRows,
    showResourcesView: grid.calendarShowResourcesView,
  };
  // Ends the element's own event here, so that listeners further up get only what the grid emits
  // itself.
  const stopped =
    <Detail>(act: (detail: Detail) => unknown) =>
    (event: CustomEvent<Detail>): void => {
      event.stopPropagation();
      act(event.detail);
    };
  // The first `dateChanged` can write the default date field into the grid, which emits
  // `calendarDateFieldChanged` and loads. Later ones find the same field, and `chooseField`
  // returns at once.
  const listeners = {
    dateChanged: stopped(({ start, end }: { start: Date; end: Date }) => {
      // The page needs this field to load the records of the visible days.
      chooseField(grid, 'calendarDateField', chosenField(grid, 'calendarDateField'));
      // Comes after `chooseField`, so that the grid already has its date field when the period is
      // set.
      grid.paging.showPeriod(start, end);
    }),
    dateSelected: stopped((slot) => grid.emit('calendarDateSelected', slot)),
    itemSelected: stopped((item: GridItem) => grid.onItemSelect(item)),
    itemMoved: stopped((move) => grid.emit('calendarItemMoved', move)),
  };
  return lateElement('zux-grid-calendar', properties, { listeners });
}

/** The time, and the person whose column it is, at a point of the page. */
export function getSlotAt(grid: ZuxGridComponent, x: number, y: number): CalendarSlot | undefined {
  // Gives undefined while the grid has no calendar element.
  return grid.renderRoot.querySelector<ZuxGridCalendarComponent>('zux-grid-calendar')?.getSlotAt(x, y);
}
