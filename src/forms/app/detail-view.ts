/** Shows more about a record beside its form, with an Angular component. */
import { ApplicationRef, type ComponentRef, EnvironmentInjector, type Injector, type Type, createComponent } from '@angular/core';
import { giveProps } from '@core/ui/component-delegate';
import type { FormData, FormExtraOptions } from '@forms/engine/form-options';
import { ModelRegistry } from '@models';
import type { DetailComponent } from '@models/model-metadata';

/**
 * What the form passes on at each change. The extra options matter only to a detail's dataMap.
 */
interface FormState {
  data: FormData;
  validity: boolean;
  readonly: boolean;
  formExtraOptions?: FormExtraOptions | null;
}

/** The inputs of a detail component: the record in one of them, or each member of the record in its own. */
export function detailProperties(component: DetailComponent, { data, validity, formExtraOptions }: FormState): object {
  const { dataMap, spreadData, dataAttribute = 'item', attributes } = component;
  // A dataMap may reshape the record first. Without one, and without spreadData, a record { a: 1 }
  // arrives as { item: { a: 1 } }; with spreadData it arrives as { a: 1 }.
  const shown = dataMap ? dataMap(data, validity, formExtraOptions) : data;
  // The fixed attributes come last, so they win over a member of the record with the same name.
  return { ...(spreadData ? (shown as object) : { [dataAttribute]: shown }), ...attributes };
}

/**
 * Holds at most one component, created by the first call of show that wants it and given new
 * inputs by the later ones.
 */
export class DetailView {
  private component?: ComponentRef<object>;

  constructor(private readonly injector: Injector) {}

  show(slot: HTMLElement, detail: DetailComponent, state: FormState): void {
    const { showInEdit, showInReadonly } = detail;
    // A read-only form shows the detail unless told not to; an editable one must ask for it and be
    // valid.
    const isWanted = state.readonly ? showInReadonly !== false : showInEdit && state.validity;
    const type = ModelRegistry.getDynamicComponent(detail.tagName) as Type<object> | undefined;
    // Once created, the component stays and is kept up to date even when the form turns invalid.
    if (!type || (!this.component && !isWanted)) return;
    this.component ??= this.insert(slot, type, detail);
    giveProps(this.component, type, detailProperties(detail, state));
    // A component that checks for changes only on push would otherwise not redraw after its inputs
    // are set from code.
    this.component.changeDetectorRef.markForCheck();
  }

  remove(): void {
    this.component?.destroy();
  }

  private insert(slot: HTMLElement, type: Type<object>, { isSticky, height, class: cssClass }: DetailComponent) {
    const component = createComponent(type, {
      environmentInjector: this.injector.get(EnvironmentInjector),
      elementInjector: this.injector,
    });
    const element = component.location.nativeElement as HTMLElement;
    if (cssClass) element.classList.add(...cssClass.split(' '));
    // A number counts as pixels, so 200 becomes "200px"; a text is used as it is.
    const size = typeof height === 'number' ? `${height}px` : height;
    if (size) Object.assign(element.style, { minHeight: size, height: size, maxHeight: size });
    slot.replaceChildren(element);
    slot.classList.toggle('sticky', Boolean(isSticky));
    slot.hidden = false;
    // A component created in code belongs to no template, so Angular checks it for changes only
    // once its view is attached to the application.
    this.injector.get(ApplicationRef).attachView(component.hostView);
    return component;
  }
}
