/** An element that draws by the classes that others give it: what it stands in, what it is about. */
import { ZuxElement } from '../foundation/zux-element';

export abstract class ClassedElement extends ZuxElement {
  protected has(name: string): boolean {
    return this.classList.contains(name);
  }

  /** What this element was told to be; its own marks are not for others. */
  protected get givenClasses(): string[] {
    return [...this.classList].filter((name) => name !== 'hydrated' && !this.ownClasses.has(name));
  }

  override attributeChangedCallback(name: string, old: string | null, value: string | null): void {
    super.attributeChangedCallback(name, old, value);
    if (name === 'class' && this.hasUpdated && given(old) !== given(value)) this.requestUpdate();
  }
}

/** The element adds this one itself once it stands. */
const given = (classes: string | null): string => (classes ?? '').replace('hydrated', '').trim();
