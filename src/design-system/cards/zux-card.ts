/** The base of all cards: a card draws its entry, and loads, saves and changes nothing. */
import { property } from 'lit/decorators.js';
import type { CardEntry } from './card-entry';
import { ClassedElement } from './classed-element';

/** Some cards take the record itself instead of an entry. */
export abstract class ZuxCard<Entry extends object = CardEntry> extends ClassedElement {
  @property({ attribute: false }) entry?: Entry | null;
}
