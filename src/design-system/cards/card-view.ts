/** The arguments and results of the functions with which `zux-entity` makes cards. */
import type { TemplateResult } from 'lit';
import type { EntityAction } from '@helpers/actions';
import type { CardEntry } from './card-entry';
import type { CustomModel } from './entries/custom-model-entry';
import type { AnyRecord } from './entries/record-parts';
import type { Listeners } from './late-element';

/** A record, and where it is shown. */
export interface EntityView {
  item: AnyRecord;
  entityType: string;
  /** The dataset that the record belongs to: it says which fields are shown, and where. */
  customModel?: CustomModel | null;
  classes: ReadonlySet<string>;
  index: number;
  isGridCell: boolean;
  profileSummary: boolean;
  selected: boolean;
  isSelectable?: boolean;
  displaySize?: string;
  useCellOverlay: boolean;
  secondaryActions?: EntityAction[] | null;
  /** What the list shows and offers on each record. */
  offers: Pick<CardEntry, 'icons' | 'topActions' | 'bottomActions'>;
  /** The element that shows the record: events are sent from there. */
  host: HTMLElement & { emit(name: string, detail?: unknown): unknown };
}

export interface OtherCard {
  tag: string;
  properties: Record<string, unknown>;
  /** Classes beside those that every card gets. */
  classes?: string;
  /** The content for the card's slots. */
  content?: TemplateResult;
  listeners?: Listeners;
}

export type Card = (view: EntityView) => OtherCard | TemplateResult | undefined;
