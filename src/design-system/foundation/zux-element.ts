/** The base of every element of the design system: loading, watched properties, events, classes on the element itself, texts. */
import { LitElement, PropertyValues } from 'lit';
import { deviceClasses, forgetFrame } from '@helpers/device';
import { UiTopic, countUiChanges, followUi } from '@helpers/ui-state';

export type ClassMap = Record<string, unknown>;

/** A value that the application gives to an element and gets back from it. The page knows its type, the element does not. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type Given = any;

/**
 * An element together with the details of its events, for use in templates. It stands in the `HTMLElementTagNameMap` beside
 * the element's class: `'zux-tabs': Raising<ZuxTabs, { tabSelected: TabChange }>`. Templates must listen to all of them but
 * those with a `?`.
 */
export type Raising<Element extends HTMLElement, Details> = {
  addEventListener<Name extends keyof Details>(
    name: Name,
    listener: (event: CustomEvent<Required<Details>[Name]> & { target: Element }) => unknown,
  ): void;
} & Element;

/** Written as a method, so that an element can take over the watchers of the one that it extends. */
type Watcher<Element, Value> = { watch(element: Element, value: Value, old: Value): unknown }['watch'];

export type Watchers<Element> = {
  [Name in Exclude<keyof Element, keyof ZuxElement>]?: Watcher<Element, Element[Name]>;
};

export abstract class ZuxElement extends LitElement {
  /** Functions that run when a property changes after loading. */
  static watchers: Watchers<Given> = {};
  /** Topics whose changes draw the element anew, besides its properties. */
  static follows: readonly UiTopic[] = ['texts', 'offline'];
  /** Set for elements that release something when they leave the page: they are drawn anew when they come back. */
  static redrawsOnReturn = false;

  /** Properties that were set before the element's code had loaded. */
  private early?: Map<PropertyKey, unknown>;
  private loadStarted = false;
  private unfollow?: () => void;
  private changesSeen = 0;
  protected ownClasses: ReadonlySet<string> = new Set();

  static override get observedAttributes(): string[] {
    return [...super.observedAttributes, 'class'];
  }

  get host(): this {
    return this;
  }

  getElement(): this {
    return this;
  }

  /** Sends an event that bubbles out of shadow roots and can be cancelled. Returns the event, so that callers see whether it was. */
  emit<Detail>(name: string, detail?: Detail): CustomEvent<Detail> {
    const event = new CustomEvent<Detail>(name, { detail, bubbles: true, composed: true, cancelable: true });
    this.dispatchEvent(event);
    return event;
  }

  /** Runs once before the first drawing. When it returns a promise, the drawing waits for that. */
  protected componentWillLoad(): void | Promise<void> {}

  /** Runs once after the first drawing. */
  protected componentDidLoad(): void {}

  /** The classes that the element sets on itself. Classes that were set from outside stay. */
  protected hostClasses(): ClassMap {
    return {};
  }

  override connectedCallback(): void {
    super.connectedCallback();
    const { follows, redrawsOnReturn } = this.constructor as typeof ZuxElement;
    this.unfollow = followUi(follows, () => this.requestUpdate());
    // Texts or theme may have changed while the page was put aside.
    if (this.hasUpdated && (redrawsOnReturn || this.changesSeen !== countUiChanges())) this.requestUpdate();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.unfollow?.();
    forgetFrame(this);
    this.changesSeen = countUiChanges();
  }

  /**
   * Lit calls this while it constructs the element, to find properties that were set early, and sets them only with the
   * first drawing. `componentWillLoad` needs them before that, so they are noted here.
   */
  override hasOwnProperty(name: PropertyKey): boolean {
    const isOwn = Object.hasOwn(this, name);
    if (isOwn && !this.loadStarted) (this.early ??= new Map()).set(name, this[name as keyof this]);
    return isOwn;
  }

  protected override scheduleUpdate(): void | Promise<unknown> {
    if (this.loadStarted) return super.scheduleUpdate();
    this.loadStarted = true;
    Object.assign(this, Object.fromEntries(this.early ?? []));
    const loading = this.componentWillLoad();
    if (!loading) return super.scheduleUpdate();
    // When loading fails, the element shows what it has.
    return loading.catch((error: unknown) => reportError(error)).then(() => super.scheduleUpdate());
  }

  protected override willUpdate(changed: PropertyValues): void {
    if (!this.hasUpdated) return;
    const { watchers } = this.constructor as typeof ZuxElement;
    for (const [property, old] of changed) watchers[property as string]?.(this, this[property as keyof this], old);
  }

  protected override update(changed: PropertyValues): void {
    this.applyHostClasses();
    super.update(changed);
  }

  protected override firstUpdated(_changed: PropertyValues): void {
    this.componentDidLoad();
  }

  override attributeChangedCallback(name: string, old: string | null, value: string | null): void {
    super.attributeChangedCallback(name, old, value);
    // Code that sets the whole class attribute from outside also removes the element's own classes.
    if (name === 'class' && this.hasUpdated && !this.classList.contains('hydrated')) {
      this.classList.add(...this.ownClasses);
    }
  }

  private applyHostClasses(): void {
    // Changes the attribute only once for all classes, as the browser checks its styles after each change.
    const wanted = new Set(['hydrated']);
    for (const [names, on] of Object.entries({ ...deviceClasses(this), ...this.hostClasses() })) {
      if (on) for (const name of names.split(' ')) if (name) wanted.add(name);
    }
    const gone = [...this.ownClasses].filter((name) => !wanted.has(name));
    const added = [...wanted].filter((name) => !this.ownClasses.has(name) && !this.classList.contains(name));
    if (gone.length) this.classList.remove(...gone);
    if (added.length) this.classList.add(...added);
    this.ownClasses = new Set([...this.ownClasses, ...added].filter((name) => wanted.has(name)));
  }
}
