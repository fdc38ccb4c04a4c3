/** The base of every element of the design system: loading, watched properties, events, host classes, texts. */
import { LitElement, PropertyValues } from 'lit';
import { deviceClasses, forgetFrame } from './helpers/device';
import { UiTopic, countUiChanges, followUi } from './helpers/ui-state';

export type ClassMap = Record<string, unknown>;

/** What the application gave to an element and gets back from it: the page knows its type, the element does not. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type Given = any;

/**
 * An element with what its events carry, for templates. It stands beside its class, in the `HTMLElementTagNameMap`:
 * `'zux-tabs': Raising<ZuxTabs, { tabSelected: TabChange }>`.
 */
export type Raising<Element extends HTMLElement, Details> = {
  addEventListener<Name extends keyof Details>(
    name: Name,
    listener: (event: CustomEvent<Details[Name]> & { target: Element }) => unknown,
  ): void;
} & Element;

export abstract class ZuxElement extends LitElement {
  /** Property to the names of the methods that run, with the new and the old value, when it changes after loading. */
  static watchers: Record<string, string[]> = {};
  /** What redraws the element besides its properties. */
  static follows: readonly UiTopic[] = ['texts'];
  /** It lets go of something when it leaves the page, and takes it up again by drawing itself. */
  static redrawsOnReturn = false;

  /** What was set before the element's code had arrived. */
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

  /** Raises an event that climbs out of shadow roots and can be cancelled. Returns it, so that callers see whether it was. */
  emit<Detail>(name: string, detail?: Detail): CustomEvent<Detail> {
    const event = new CustomEvent<Detail>(name, { detail, bubbles: true, composed: true, cancelable: true });
    this.dispatchEvent(event);
    return event;
  }

  /** Runs once before the first render, which waits for the promise it may return. */
  protected componentWillLoad(): void | Promise<void> {}

  /** Runs once after the first render. */
  protected componentDidLoad(): void {}

  /** The element's own classes on itself; classes set from outside stay untouched. */
  protected hostClasses(): ClassMap {
    return {};
  }

  override connectedCallback(): void {
    super.connectedCallback();
    const { follows, redrawsOnReturn } = this.constructor as typeof ZuxElement;
    this.unfollow = followUi(follows, () => this.requestUpdate());
    // A page that was kept may come back to other texts or another theme.
    if (this.hasUpdated && (redrawsOnReturn || this.changesSeen !== countUiChanges())) this.requestUpdate();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.unfollow?.();
    forgetFrame(this);
    this.changesSeen = countUiChanges();
  }

  /** Lit finds early values with it while it constructs the element, and sets them at the first render. Loading needs them before. */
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
    // An element whose loading fails still shows what it has.
    return loading.catch((error: unknown) => reportError(error)).then(() => super.scheduleUpdate());
  }

  protected override willUpdate(changed: PropertyValues): void {
    if (!this.hasUpdated) return;
    const { watchers } = this.constructor as typeof ZuxElement;
    const methods = this as unknown as Record<string, (value: unknown, old: unknown) => void>;
    for (const [property, old] of changed) {
      for (const name of watchers[property as string] ?? []) methods[name]?.(this[property as keyof this], old);
    }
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
    // Whoever writes the whole class attribute from outside takes the element's own classes with it.
    if (name === 'class' && this.hasUpdated && !this.classList.contains('hydrated')) {
      this.classList.add(...this.ownClasses);
    }
  }

  private applyHostClasses(): void {
    // One change of the attribute for all: each costs the page a look at its styles.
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
