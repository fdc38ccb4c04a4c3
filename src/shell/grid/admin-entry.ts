/** What features bring to the administrators' console. */
import type { Type } from '@angular/core';
import type { ButtonConfig } from '@design-system/foundation/helpers/actions';
import type { AppGridComponent } from './app-grid.component';
import type { GridSettings } from './grid-inputs';

interface Entry {
  /** Tells the entries apart; of a list the name of its collection. */
  value: string;
  /** The key of its name. */
  title: string;
  icon: string;
  /** Among the entries of all features. Each hundred is a group; from 400 on they are for administrators alone. */
  position: number;
}

/** All records of a collection. */
export interface AdminList extends Entry {
  /** Of the button that makes a new one. */
  createText: string;
  /** Whoever runs the company creates and changes its records unless told otherwise. */
  create?: 'administrators' | 'operator' | 'nobody';
  edit?: 'administrators' | 'operator' | 'nobody';
  /** Records can be put away, and looked at where they lie then. */
  hasArchive?: boolean;
  /** Called where services can be injected, each time that the list opens. */
  settings?(grid: () => AppGridComponent): AdminSettings;
}

export interface AdminSettings extends GridSettings {
  /** In place of the list's own form. */
  onCreate?: () => unknown;
  /** What can be done with the list as a whole, beside sheets and its history. */
  moreActions?: readonly ButtonConfig[];
}

/** A page of its own in the place of a list. */
export interface AdminView extends Entry {
  load(): Promise<Type<object>>;
  /** It has a head of its own. */
  hidesHeader?: boolean;
}

export type AdminEntry = AdminList | AdminView;
