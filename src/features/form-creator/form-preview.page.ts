/** A form as those will see it who fill it in, in the frame of any device. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, signal } from '@angular/core';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import '@forms/creator/zux-form-creator-live-preview';
import type { FormPage, FormType, LessonType } from '@forms/engine/form-options';
import { BasePage } from '@shell/pages/base.page';

@Component({
  selector: 'app-form-creator-live-preview-page',
  imports: [AppFormDynamicComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-form-creator-live-preview
      [logo]="logo"
      [missionDescriptionTitle]="missionDescriptionTitle"
      [showDevices]="true"
      [closable]="true"
      (closeClicked)="closeModal()"
      (deviceChanged)="isLoaded.set($any($event).detail.loaded)"
    >
      @if (isLoaded()) {
        <app-form-dynamic
          slot="livePreview"
          [slides]="slides"
          [formType]="formType"
          [lessonType]="lessonType"
          [forceMobile]="true"
          [showSave]="true"
          [animated]="true"
          formInputSize="medium"
          loaderClass="absolute"
        />
      }
    </zux-form-creator-live-preview>
  `,
  styles: `
    :host {
      display: block;
      height: 100%;
    }
  `,
})
export class FormPreviewPageComponent extends BasePage {
  // Given by the opener.
  slides: FormPage[] = [];
  missionDescriptionTitle = '';
  formType: FormType = 'form-creator-preview';
  lessonType?: LessonType;

  protected readonly logo = this.utils.getAppLogoCollapsed();
  protected readonly isLoaded = signal(true);
}
