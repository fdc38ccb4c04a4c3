import type { Injector } from '@angular/core';
import type { ObservableInput } from 'rxjs';
import type { GetAllOptions, TagList, TagOptions } from './broker-options';

/** A list that another service answers, read through the broker like a collection. */
export interface OutsideCollection {
  /** A name, or what names contain. */
  name: string | RegExp;
  /** Answers a page of records, or the bare list with `noCount`. */
  getAll(options: GetAllOptions, injector: Injector): ObservableInput<unknown>;
  getAllTags?(options: TagOptions, injector: Injector): ObservableInput<TagList>;
}

const collections: OutsideCollection[] = [];

/** The feature of a service names its lists here. */
export function addOutsideCollection(collection: OutsideCollection): void {
  collections.push(collection);
}

export const outsideCollection = (collectionName: string): OutsideCollection | undefined =>
  collections.find(({ name }) => (typeof name === 'string' ? name === collectionName : name.test(collectionName)));
