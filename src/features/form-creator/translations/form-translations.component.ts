/** Shows the texts of the form in all languages, instead of its questions. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnInit, inject } from '@angular/core';
import { CoreConfigConstants } from '@core/services/core-config.service';
import { TEXT_LANGUAGES } from '@helpers/text-languages';
import '@forms/creator/translation/zux-form-creator-translate';
import { UtilsService } from '@shell/utils/utils.service';
import { FormTranslations } from './form-translations';

/**
 * Binds the `zux-form-creator-translate` element to the injected FormTranslations: its signals and
 * getters flow in as properties, and the element's events call its methods, which change those
 * signals in turn. The component keeps no texts of its own, so the element's state can be followed
 * in FormTranslations alone. FormTranslations has to be opened with a work before this component
 * is created.
 */
@Component({
  selector: 'app-form-translations',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-form-creator-translate
      [baseLanguage]="translations.baseLanguage()"
      [selectedLanguages]="translations.languages()"
      [allLanguages]="allLanguages"
      [translations]="translations.records()"
      [isTranslator]="translations.isTranslator"
      [canBegin]="translations.canBegin"
      [isLesson]="translations.isLesson"
      [disabled]="translations.isWorking()"
      [errorMessages]="translations.failed()"
      (baseLanguageChanged)="translations.chooseBase($event.detail)"
      (selectedLanguagesChanged)="translations.chooseLanguages($event.detail)"
      (addNewLanguageClicked)="translations.addLanguages()"
      (translateAllClicked)="translations.begin()"
      (translateNewFieldsClicked)="translations.translateNew()"
      (bilingualViewClicked)="translations.openDialog()"
      (translationEdited)="translations.edit($event.detail)"
      (translationImport)="translations.importTexts()"
      (translationExport)="translations.exportTexts($event.detail)"
      (translationRemoveAll)="translations.removeAll()"
      [hasHelp]="hasHelp"
      (openZenDesk)="utils.showZendesk()"
    />
  `,
  styles: `
    :host {
      display: block;
      height: 100%;
    }
  `,
})
export class FormTranslationsComponent implements OnInit {
  protected readonly translations = inject(FormTranslations);
  protected readonly utils = inject(UtilsService);
  /**
   * The help button depends on a configured host: a missing or empty `helpDeskHost` becomes false
   * here.
   */
  protected readonly hasHelp = Boolean(inject(CoreConfigConstants).helpDeskHost);
  protected readonly allLanguages = TEXT_LANGUAGES;

  /**
   * Reads the texts anew whenever the component is created, because the questions may have been
   * edited since the list was last filled. `refresh` reads `work`, so it would throw if `open` had
   * not run.
   */
  ngOnInit(): void {
    this.translations.refresh();
  }
}
