/*
 * Turns the options of a caller into one call of `DialogService.modal` and passes its result back.
 * The page of the current layout and the tenant question are settled first, in parallel because
 * neither needs the other. Then come the answers, the icon in the head and the animations that fit
 * it.
 */
import { Injectable, type Type, inject } from '@angular/core';
import { runtime } from '@core/platform/runtime';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { modalAnimationName } from '@helpers/modal-animation';
import type { FormData } from '@forms/engine/form-options';
import { UtilsService } from '../utils/utils.service';
import type { FormDialogOptions, FormDialogResult, FormDynamicDialogOptions } from './form-dialog-options';

/** Forms in dialogs. */
@Injectable({ providedIn: 'root' })
export class FormDialogFlows {
  private readonly dialog = inject(DialogService);
  private readonly session = inject(SessionService);

  /** Shows a form and answers what was filled in; null when no dialog could be opened. The given data are not changed. */
  async showFormDynamic(given: FormDynamicDialogOptions): Promise<FormDialogResult | null> {
    // What is not named here stays in `place` and goes to the modal instead of the page.
    const { data, options = {}, topLeftIcon, formExtraOptions, scrollable, modalCssClass = '', ...place } = given;
    const { noTenant, enterAnimation, leaveAnimation, width, ...pageOptions } = options;
    const isWeb = runtime.layout === 'web';
    // With `noTenant` the lookup is skipped and `isOfTenant` is false.
    const [component, isOfTenant] = await Promise.all([loadFormDialog(), !noTenant && hasTenant(options.collectionName)]);
    // A shallow copy is enough for adding `_tenant`; nested values stay shared until the page
    // makes its deep copy in `ngOnInit`.
    const answers: FormData = { ...data };
    // A tenant that the record already names is kept.
    if (isOfTenant && this.session.tenant) answers['_tenant'] ??= this.session.tenant;

    // Tests for undefined rather than using `??`, because null is a choice of its own.
    const closeIcon = topLeftIcon === undefined ? (isWeb ? 'close' : 'left') : topLeftIcon;
    const isQuickview = modalCssClass.includes('quickview');
    // By default the web gets "close", so Y and not reversed; a phone gets "left", so X and
    // reversed. A quickview is X and reversed with either icon.
    const axis = closeIcon === 'close' && !isQuickview ? 'Y' : 'X';
    const isReversed = closeIcon === 'left' || isQuickview;
    return this.dialog.modal<FormData>({
      ...place,
      component,
      data: {
        data: answers,
        formExtraOptions,
        ...pageOptions,
        // On a phone every dialog has the full width.
        ...(isWeb && { width, height: 'auto' }),
        showRecap: options.showRecap === true,
        scrollable,
        closeIcon,
        modalCssClass,
        isQuickview,
      },
      cssClass: modalCssClass,
      enterAnimation: enterAnimation ?? modalAnimationName('Enter', axis, isReversed, isQuickview),
      leaveAnimation: leaveAnimation ?? modalAnimationName('Leave', axis, isReversed, isQuickview),
    });
  }
}

/** Loads the page of the dialog. It is also registered by name, as some features open it that way. */
export async function loadFormDialog(): Promise<Type<object>> {
  // Imports just the page of the current layout.
  const page =
    runtime.layout === 'web'
      ? (await import('./form-dialog.web')).FormDialogWebPageComponent
      : (await import('./form-dialog.mobile')).FormDialogMobilePageComponent;
  UtilsService.registerComponent('AppFormDynamicDialogPageComponent', page);
  return page;
}

/**
 * A missing collection or an unknown model counts as having a tenant.
 */
async function hasTenant(collection: FormDialogOptions['collectionName']): Promise<boolean> {
  if (!collection) return true;
  const { ModelRegistry } = await import('@models');
  const name = typeof collection === 'string' ? collection : ModelRegistry.getModel(collection)?.className;
  return !name || !ModelRegistry.hasNoTenant(name);
}
