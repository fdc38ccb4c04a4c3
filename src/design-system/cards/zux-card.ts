/** The base of all cards: a card draws its entry, and loads, saves and changes nothing. */
import { property } from 'lit/decorators.js';
import { ZuxElement } from '../foundation/zux-element';
import type { CardEntry } from './card-entry';

/** Some cards take the record itself as their entry. */
export abstract class ZuxCard<Entry extends object = CardEntry> extends ZuxElement {
  @property({ attribute: false }) entry?: Entry | null;

  /** Lists tell by classes what a card is and where it stands: "missions", "locked", "horizontal". */
  protected has(name: string): boolean {
    return this.classList.contains(name);
  }

  override attributeChangedCallback(name: string, old: string | null, value: string | null): void {
    super.attributeChangedCallback(name, old, value);
    if (name === 'class' && this.hasUpdated && given(old) !== given(value)) this.requestUpdate();
  }
}

/** The element adds this one itself once it stands. */
const given = (classes: string | null): string => (classes ?? '').replace('hydrated', '').trim();
