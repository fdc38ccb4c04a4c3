/** The fields by which lists of missions can be filtered and sorted. Each entry changes the model's field of the same name. */
import type { Filters, FormField } from '@models';
import { FormFieldType } from '@helpers/field-types';
import { stateChoices } from '@helpers/record-states';
import { oneOf } from '@models/filters';

/**
 * The name is left out because set supplies it; settings can therefore not rename a field.
 */
type Settings = Partial<Omit<FormField, 'name'>>;

/**
 * Makes one entry for each name, all with the same settings: set(neither, 'finishedDate',
 * 'duedate') gives two entries that can be neither sorted nor filtered. Nested values such as
 * columnDefinition are shared between the entries, not copied.
 */
const set = (settings: Settings, ...names: string[]): FormField[] => names.map((name) => ({ name, ...settings }));
const both: Settings = { sortable: true, filterable: true };
const neither: Settings = { sortable: false, filterable: false };
const filterable: Settings = { filterable: true };
const unfiltered: Settings = { filterable: false };
/**
 * Leaves filterable out altogether, unlike neither, which turns both off. A key that is absent
 * here says nothing about that side of the field.
 */
const unsorted: Settings = { sortable: false };

/**
 * Limits the campaigns offered in the description field. The check on archived and the given
 * condition go into one inner list: campaigns(ofType('poll')) yields a single group with archived
 * neq true and type eq 'poll'.
 */
const campaigns = (...condition: Filters[number]): FormField[] => {
  const isCurrent = { field: 'archived', operator: { _id: 'neq' }, value: true };
  return set({ filters: [[isCurrent, ...condition]] }, 'description');
};
const ofType = (type: string) => ({ field: 'type', operator: { _id: 'eq' }, value: type });

export const todoFields = (hasStores: boolean, withStatus = true, withType = false, types = ['mission', 'todo']): FormField[] => [
  ...set(neither, 'finishedDate'),
  ...set(unsorted, 'score.value'),
  ...set(unfiltered, 'owner'),
  ...set({ filterable: withType, values: types }, 'type'),
  ...set(unfiltered, 'priority', 'roles', 'rating', 'validated'),
  ...set({ filterable: withStatus, values: stateChoices('mission', 'undefined', 'booked') }, 'status'),
  ...set({ filterable: hasStores }, 'location'),
  ...campaigns(oneOf('type', ['mission', 'todo'])),
];

/**
 * Finished missions that wait for validation are sorted by date or score, so these two allow both
 * sorting and filtering, while duedate allows neither. Without stores, the location stays in the
 * list but cannot be filtered.
 */
export const toValidateFields = (hasStores: boolean): FormField[] => [
  ...set({ title: 'TITLE', ...unsorted }, 'title'),
  ...set(both, 'finishedDate'),
  ...set(neither, 'duedate'),
  ...set(both, 'score.value'),
  ...set(neither, 'rating'),
  ...set(filterable, 'owner'),
  ...set(unfiltered, 'type', 'validated'),
  ...set(neither, 'priority'),
  ...set(unfiltered, 'status', 'roles'),
  ...set({ filterable: hasStores }, 'location'),
];

/**
 * hasUsers decides on owner and roles together, hasStores on the location alone.
 */
export const finishedFields = (hasStores: boolean, hasUsers: boolean): FormField[] => [
  ...set({ title: 'TITLE', ...unsorted }, 'title'),
  ...set(both, 'finishedDate', 'validatedDate', 'score.value', 'rating'),
  ...set(neither, 'duedate'),
  ...set({ filterable: hasUsers }, 'owner', 'roles'),
  ...set(unfiltered, 'type'),
  ...set(filterable, 'validated'),
  ...set(neither, 'priority'),
  ...set(unfiltered, 'status'),
  ...set({ filterable: hasStores }, 'location'),
];

/**
 * Has no parameters: the location is not filterable here, whether or not there are stores.
 */
export const pollFields = (): FormField[] => [
  ...set({ title: 'TITLE' }, 'title'),
  ...set(neither, 'finishedDate', 'duedate'),
  ...set(unsorted, 'score.value'),
  ...set(unfiltered, 'owner', 'type', 'status', 'location'),
  ...set(neither, 'priority', 'validated', 'roles'),
  ...campaigns(ofType('poll')),
];

/**
 * The person who asked is found through creator, which gets its own title and a filter, while
 * owner has its filter switched off.
 */
export const requestFields = (hasStores: boolean): FormField[] => [
  ...set({ title: 'TITLE' }, 'title'),
  ...set(neither, 'finishedDate', 'duedate'),
  ...set(unsorted, 'score.value'),
  ...set(unfiltered, 'owner'),
  ...set({ title: 'REQUESTOR', ...filterable }, 'creator'),
  ...set(unfiltered, 'type'),
  // The steps of requests have longer names than the states of missions.
  ...set({ columnDefinition: { width: 240, cellRenderer: 'missionStatusRenderer' }, ...unfiltered }, 'status'),
  ...set(neither, 'priority', 'validated', 'roles'),
  ...set({ filterable: hasStores }, 'location'),
  ...campaigns(ofType('service')),
];

/**
 * description is neither sortable nor filterable here, so no condition on campaigns is added to
 * it.
 */
export const visitToValidateFields = (hasStores: boolean): FormField[] => [
  ...set({ title: 'TITLE', ...unsorted }, 'title'),
  ...set(neither, '_ect', 'description'),
  ...set({ title: 'DATE', ...both }, 'finishedDate'),
  ...set(neither, 'duedate', 'score.value', 'rating'),
  ...set(filterable, 'owner'),
  ...set(neither, 'type', 'tags', 'validated', 'priority', 'status', 'roles', 'vip', 'scoreValue'),
  ...set({ filterable: hasStores }, 'location'),
];

/**
 * Visits are filtered by visitDescription instead of description, and therefore the condition from
 * campaigns does not apply to them.
 */
export const visitFields = (): FormField[] => [
  ...set({ title: 'TITLE', ...neither }, 'title'),
  ...set({ ...unsorted, ...filterable }, 'visitDescription'),
  ...set(both, 'finishedDate'),
  ...set(unsorted, 'score.value'),
  ...set(unfiltered, 'owner', 'type', 'validated', 'status', 'location'),
  ...set(neither, 'priority'),
];

/** The fields of campaigns that are boards. */
export const kanbanFields = (): FormField[] => {
  // Without an argument the title key is missing, as for storesCount, whereas columnDefinition is
  // present with the value undefined. The difference matters when entries are merged by spreading:
  // a missing key keeps the earlier value, an undefined one replaces it.
  const figure = (title?: string): Settings => ({ ...(title && { title }), columnDefinition: undefined, ...unfiltered });
  return [
    ...set({ title: 'ZUVEXALEAD', visible: true, columnDefinition: { width: 200, hide: false } }, 'creator'),
    ...set(unfiltered, 'type'),
    ...set({ title: 'ZUVEXATYPE', columnDefinition: { width: 200, cellRenderer: 'tagsRenderer', hide: false } }, 'tags'),
    ...set(figure(), 'campaignStats.storesCount'),
    ...set(figure('COMPLETED'), 'campaignStats.finishedMissionsCount'),
    ...set(figure('COMPLETION'), 'campaignStats.completionRate'),
    ...set(figure('COMPLIANCE'), 'campaignStats.complianceRate'),
    ...set({ title: 'CREATIONDATE', type: FormFieldType.datetime, columnDefinition: { hide: false } }, '_ect'),
  ];
};
