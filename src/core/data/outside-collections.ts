import type { Injector } from '@angular/core';
import type { ObservableInput } from 'rxjs';
import type { GetAllOptions, TagList, TagOptions } from './broker-options';

/** A list of another service, which is read through the broker like a collection. */
export interface OutsideCollection {
  /** The name of the collection, or a pattern for several names. */
  name: string | RegExp;
  /** Answers a page of records, or the bare list with `noCount`. */
  getAll(options: GetAllOptions, injector: Injector): ObservableInput<unknown>;
  getAllTags?(options: TagOptions, injector: Injector): ObservableInput<TagList>;
}

const collections: OutsideCollection[] = [];

/** Features that use another service register its lists here. */
export function addOutsideCollection(collection: OutsideCollection): void {
  collections.push(collection);
}

export const outsideCollection = (collectionName: string): OutsideCollection | undefined =>
  collections.find(({ name }) => (typeof name === 'string' ? name === collectionName : name.test(collectionName)));
