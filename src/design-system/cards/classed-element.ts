/** The base of elements whose looks depend on the classes that others set on them: where they stand, what they show. */
import { ZuxElement } from '../foundation/zux-element';

export abstract class ClassedElement extends ZuxElement {
  protected has(name: string): boolean {
    return this.classList.contains(name);
  }

  /**
   * The classes that others have set on this element. Those that it sets itself are left out: they are not meant for the
   * elements within.
   */
  protected get givenClasses(): string[] {
    return [...this.classList].filter((name) => name !== 'hydrated' && !this.ownClasses.has(name));
  }

  override attributeChangedCallback(name: string, old: string | null, value: string | null): void {
    super.attributeChangedCallback(name, old, value);
    if (name === 'class' && this.hasUpdated && given(old) !== given(value)) this.requestUpdate();
  }
}

/** The element adds "hydrated" itself once it is drawn, which is no reason to draw it again. */
const given = (classes: string | null): string => (classes ?? '').replace('hydrated', '').trim();
