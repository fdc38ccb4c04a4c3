/** Entries that features add to the administrators' console. */
import type { Type } from '@angular/core';
import type { ButtonConfig } from '@helpers/actions';
import type { AppGridComponent } from './app-grid.component';
import type { GridSettings } from './grid-inputs';

interface Entry {
  /** Identifies the entry; for a list it is the name of its collection. */
  value: string;
  /** The key of the title. */
  title: string;
  icon: string;
  /** The place among the entries of all features. Each hundred is a group; those from 400 on are for administrators only. */
  position: number;
}

/** All records of a collection. */
export interface AdminList extends Entry {
  /** The text of the button that creates a record. */
  createText: string;
  /** Who may create and edit records here; by default everybody who runs the company. */
  create?: 'administrators' | 'operator' | 'nobody';
  edit?: 'administrators' | 'operator' | 'nobody';
  /** Records can be archived, and archived ones can be viewed. */
  hasArchive?: boolean;
  /** Called each time the list opens. Services can be injected in it. */
  settings?(grid: () => AppGridComponent): AdminSettings;
}

export interface AdminSettings extends GridSettings {
  /** Replaces the form with which the list creates records. */
  onCreate?: () => unknown;
  /** Further actions for the whole list, beside import, export and history. */
  moreActions?: readonly ButtonConfig[];
}

/** A page of its own instead of a list. */
export interface AdminView extends Entry {
  load(): Promise<Type<object>>;
  /** The page brings its own head. */
  hidesHeader?: boolean;
}

export type AdminEntry = AdminList | AdminView;
