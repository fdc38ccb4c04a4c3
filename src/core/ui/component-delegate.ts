/** Puts Angular components into modals, and destroys them together with their modal. */
import {
  ApplicationRef,
  ChangeDetectorRef,
  ComponentRef,
  EnvironmentInjector,
  Injectable,
  Type,
  createComponent,
  inject,
  reflectComponentType,
} from '@angular/core';
import { setMember } from '@design-system/foundation/overlays/overlay';
import type { FrameworkDelegate } from '@design-system/foundation/overlays/overlay-options';

@Injectable({ providedIn: 'root' })
export class ComponentDelegate implements FrameworkDelegate {
  private readonly application = inject(ApplicationRef);
  private readonly environmentInjector = inject(EnvironmentInjector);
  /**
   * Keyed by the host element that `attach` returns, which is the handle by which `refresh` and
   * `remove` find the component again.
   */
  private readonly components = new Map<HTMLElement, ComponentRef<object>>();

  async attach(container: Element, component: unknown, props: object, classes: string[]): Promise<HTMLElement> {
    const ref = createComponent(component as Type<object>, { environmentInjector: this.environmentInjector });
    const element = ref.location.nativeElement as HTMLElement & { componentInstance?: object };
    try {
      // The values go in before the first change detection, so that `ngOnInit` and the first
      // rendering already see them.
      giveProps(ref, component as Type<object>, props);
      element.classList.add(...classes);
      element.componentInstance = ref.instance;
      container.append(element);
      this.application.attachView(ref.hostView);
      ref.changeDetectorRef.detectChanges();
    } catch (error) {
      // A component that failed on the way isn't in the map yet, so `remove` couldn't find it: it
      // has to be destroyed here.
      ref.destroy();
      throw error;
    }
    this.components.set(element, ref);
    return element;
  }

  /**
   * An element that isn't in the map, such as one removed before, is passed over silently.
   */
  refresh(element: HTMLElement): void {
    this.components.get(element)?.injector.get(ChangeDetectorRef).markForCheck();
  }

  remove(element: HTMLElement): void {
    this.components.get(element)?.destroy();
    this.components.delete(element);
  }
}

/** Sets the inputs that the component declares; all other values become plain members. */
export function giveProps(ref: ComponentRef<object>, component: Type<object>, props: object): void {
  // Inputs are matched by their public name, which differs from the name of the member when the
  // input has an alias.
  const inputs = new Set(reflectComponentType(component)?.inputs.map(({ templateName }) => templateName));
  for (const [name, value] of Object.entries(props)) {
    if (inputs.has(name)) ref.setInput(name, value);
    else setMember(ref.instance, name, value);
  }
}
