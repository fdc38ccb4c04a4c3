/**
 * Draws an element whose code loads when the first of its kind is needed: cards by their type, players and forms within
 * cards. Until it is there, a placeholder keeps its room.
 */
import { noChange, render as draw } from 'lit';
import { AsyncDirective, directive } from 'lit/async-directive.js';
import type { DirectiveResult } from 'lit/directive.js';
import { loadElement } from '../element-registry';
import type { ElementProperties, ElementTag } from '@helpers/element-tags';
import { followUi } from '@helpers/ui-state';

type Properties = Record<string, unknown>;
export type Listeners = Partial<Record<string, (event: CustomEvent) => unknown>>;

interface Surroundings {
  placeholder?: unknown;
  listeners?: Listeners;
  /** The content for the element's slots. */
  content?: unknown;
}

class LateElement extends AsyncDirective {
  private tag = '';
  private element?: HTMLElement;
  private given: Properties = {};
  private wanted: Properties = {};
  private content?: unknown;
  private listeners: Listeners = {};

  override render(tag: string, properties: Properties, surroundings: Surroundings = {}): unknown {
    const { placeholder, content, listeners = {} } = surroundings;
    const isNew = this.tag !== tag;
    Object.assign(this, { tag, wanted: properties, content, listeners });
    if (!isNew) {
      this.hand();
      return noChange;
    }
    this.element = undefined;
    if (customElements.get(tag)) return this.create();
    void this.load();
    return placeholder;
  }

  private async load(): Promise<void> {
    const { tag } = this;
    const isThere = await loadElement(tag);
    if (this.tag !== tag || this.element) return;
    if (isThere) return this.place();
    // The network may have gone just now.
    const unfollow = followUi(['offline'], () => {
      unfollow();
      void this.load();
    });
  }

  protected override reconnected(): void {
    if (!this.element && customElements.get(this.tag)) this.place();
  }

  /** By the time the code has loaded, this place may be gone. A page that was put aside gets its element in `reconnected`. */
  private place(): void {
    if (this.isConnected) this.setValue(this.create());
  }

  private create(): HTMLElement {
    this.element = document.createElement(this.tag);
    for (const name of Object.keys(this.listeners)) {
      this.element.addEventListener(name, (event) => this.listeners[name]?.(event as CustomEvent));
    }
    this.given = {};
    this.hand();
    return this.element;
  }

  /** Sets only those properties that have changed. */
  private hand(): void {
    const { element, given, wanted } = this;
    if (!element) return;
    for (const name of new Set([...Object.keys(given), ...Object.keys(wanted)])) {
      if (given[name] !== wanted[name]) Object.assign(element, { [name]: wanted[name] });
    }
    this.given = wanted;
    if (this.content !== undefined) draw(this.content, element);
  }
}

/** For elements whose name is known only when they are drawn. */
export const namedElement = directive(LateElement);

/** For elements with a fixed name: accepts only properties that the element has. */
export const lateElement = namedElement as <Name extends ElementTag>(
  tag: Name,
  properties: ElementProperties<Name>,
  surroundings?: Surroundings,
) => DirectiveResult;
