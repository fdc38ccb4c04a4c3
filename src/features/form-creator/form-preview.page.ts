/** A form as users will see it, in the picture of a device that the author chooses. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { loadElement } from '@design-system/element-registry';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import '@forms/creator/zux-form-creator-live-preview';
import type { LessonType } from '@helpers/lessons';
import type { FormPage, FormType } from '@forms/engine/form-options';
import { todoPages } from '@forms/todos/todo-pages';
import type { MissionDescription } from '@models/mission-description.model';
import { BasePage } from '@shell/pages/base.page';
import { from } from 'rxjs';

@Component({
  selector: 'app-form-creator-live-preview-page',
  imports: [AppFormDynamicComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-form-creator-live-preview
      [logo]="logo()"
      [missionDescriptionTitle]="missionDescriptionTitle"
      [showDevices]="true"
      [closable]="true"
      (closeClicked)="closeModal()"
      (deviceChanged)="isLoaded.set($event.detail.loaded)"
    >
      @if (isLoaded() && selectedCampaign?.type === 'todo') {
        <zux-mission-todo
          slot="livePreview"
          [mission]="selectedCampaign"
          [slidesTodo]="slidesTodo"
          [slidesTodoTask]="slidesTodoTask"
          [isPreview]="true"
        />
      } @else if (isLoaded()) {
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
    zux-mission-todo {
      display: block;
      height: 100%;
      padding: var(--spacing-16);
      overflow-y: auto;
    }
  `,
})
export class FormPreviewPageComponent extends BasePage {
  // Inputs
  slides: FormPage[] = [];
  missionDescriptionTitle = '';
  formType: FormType = 'form-creator-preview';
  lessonType?: LessonType;
  /**
   * Only its type decides what is drawn. For a to-do, `slides`, `formType` and `lessonType` are
   * not used.
   */
  selectedCampaign?: MissionDescription;

  protected readonly logo = toSignal(from(this.utils.getAppLogo()));
  /**
   * Starts as true, so the form is there before the first `deviceChanged`. While it is false the
   * form is removed, and afterwards it is created anew, without what was entered before.
   */
  protected readonly isLoaded = signal(true);
  protected readonly slidesTodo = todoPages('Todo');
  protected readonly slidesTodoTask = todoPages('TodoTask');

  override ngOnInit(): void {
    super.ngOnInit();
    // The element is loaded just for to-dos. Nothing waits for it: a tag that is drawn earlier is
    // upgraded by the browser once its element is defined.
    if (this.selectedCampaign?.type === 'todo') void loadElement('zux-mission-todo');
  }
}
