/** Head office designs a form. The page holds the draft and saves it, and provides what the creator needs from the client. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, signal, viewChild, viewChildren } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { isRefused, statusOf } from '@core/data/failures';
import { FormCreatorService } from '@core/services/form-creator.service';
import { LiveMirror, type Mirror } from '@core/services/live-mirror';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/widgets/overlays/zux-failure';
import '@design-system/foundation/components/zux-loader';
import { DelayedTask } from '@design-system/foundation/fields/delayed-task';
import { newObjectId } from '@helpers/ids';
import { deepCopy } from '@helpers/objects';
import { renderQrCode } from '@helpers/qr-code';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import { sendMedia } from '@helpers/send-media';
import { CreatorDraft } from '@forms/creator/creator-draft';
import { type CreatorMenuOption, defaultCreatorOptions } from '@forms/creator/creator-options';
import '@forms/creator/zux-form-creator';
import type { ZuxFormCreatorComponent } from '@forms/creator/zux-form-creator';
import type { LessonType } from '@helpers/lessons';
import type { FormData, FormType } from '@forms/engine/form-options';
import { pageAddress } from '@media/capture/thumbnails';
import type { FormDefinition, FormSlide } from '@models/form-definition/definition';
import { baseLanguageOf, pageStorageForm } from '@models/form-definition/normal-form';
import { beginAnew } from '@models/form-definition/translations';
import { AccountMenu } from '@shell/menus/account-menu';
import { BasePage } from '@shell/pages/base.page';
import { KeptWork, type WorkPlace } from '@shell/pages/kept-work';
import { UnsavedWork } from '@shell/pages/unsaved-work';
import { DefinitionStore, storageForm } from './definition-store';
import { openLesson } from './lesson-pages';
import { OpenForm } from './open-form';
import { FieldSection } from './sections/field-section';
import { PageSection } from './sections/page-section';
import { RestrictionSection } from './sections/restriction-section';
import { ScoringSection } from './sections/scoring-section';
import { StepSection } from './sections/step-section';
import { TemplateSection } from './sections/template-section';
import { FormTexts, type KeptForm } from './translations/form-texts';
import { FormTranslations } from './translations/form-translations';
import { FormTranslationsComponent } from './translations/form-translations.component';
import { TranslatedForm } from './translations/translated-work';
import type { MissionDescription } from '@models/mission-description.model';
import { from } from 'rxjs';

/**
 * Opening a form turns it into a draft, which the page and its sections share through `OpenForm`.
 * A change that the draft reports is counted, marks the work as unsaved, lets `FieldSection` judge
 * the fields again and redraws the preview after a delay. Once a QR code was shown, the redrawing
 * also sends the form to the phone. Saving and leaving go through `UnsavedWork`, which calls back
 * into `save`, `startAnew`, `leave` and `keepWork`. Next to the draft the page holds the stored
 * version, against which the next save is compared.
 */
export interface CreatorCloseResult {
  /** The form as this page has saved it last. */
  savedStateFromFormCreator?: FormDefinition;
  /**
   * The form as saved last. Without a save it is the stored version that the page works from,
   * without the unsaved changes of the draft. That version can still be newer than the input,
   * because `storeLanguages` writes new languages into it.
   */
  missionDescription?: FormDefinition;
}

type Definition = FormDefinition & { active?: boolean; lessonType?: LessonType };

/**
 * The stored version is kept together with the draft. After work is resumed, a save must be
 * compared with the version that the author began with: its `_lmt` shows whether others have saved
 * since.
 */
interface FormWork extends KeptForm {
  stored: Definition;
}

/**
 * The delay applies to changes of the draft. Opening the form and showing the QR code call
 * `updatePreview` directly.
 */
const BEFORE_PREVIEW = 300;

/**
 * The sections and `OpenForm` are provided here and not in the root, so each opened page gets
 * instances of its own. Two pages that are open at once therefore never share a draft.
 */
@Component({
  selector: 'app-form-creator',
  imports: [AppFormDynamicComponent, FormTranslationsComponent, TranslatePipe],
  providers: [
    FormTranslations,
    OpenForm,
    PageSection,
    FieldSection,
    ScoringSection,
    StepSection,
    RestrictionSection,
    TemplateSection,
  ],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './form-creator.page.html',
  styles: `
    :host {
      display: block;
      height: 100%;
    }
    zux-failure {
      height: 100%;
    }
    .preview {
      display: flex;
      flex: 1;
      min-height: 0;
    }
    .preview app-form-dynamic {
      flex: 1;
      min-width: 0;
    }
  `,
})
export class FormCreatorPageComponent extends BasePage {
  // Inputs
  missionDescription: Definition = {};
  /**
   * Also part of the key under which unsaved work is kept. For 'missiondescriptions', a successful
   * save is announced through `campaignEdited$` as well.
   */
  collectionName = 'missiondescriptions';
  options: readonly CreatorMenuOption[] = defaultCreatorOptions;
  isTranslator = false;
  prefixTitle?: string;
  /**
   * Handed to `FieldSection` once, in `ngOnInit`. A later change of this input does not get there.
   */
  preventAutonaming = false;

  private readonly forms = inject(FormCreatorService);
  private readonly definitions = inject(DefinitionStore);
  private readonly kept = inject(KeptWork);
  private readonly mirrors = inject(LiveMirror);
  private readonly creator = viewChild<{ nativeElement: ZuxFormCreatorComponent }>('creator');
  private readonly preview = viewChild<AppFormDynamicComponent>('preview');
  private readonly settingsForms = viewChildren<AppFormDynamicComponent>('settings');

  /**
   * The draft signal belongs to `OpenForm` and stays undefined until `load` has prepared the
   * draft. Methods that need a draft return early until then.
   */
  private readonly openForm = inject(OpenForm);
  protected readonly draft = this.openForm.draft;
  protected readonly pages = inject(PageSection);
  protected readonly fields = inject(FieldSection);
  protected readonly scorings = inject(ScoringSection);
  protected readonly steps = inject(StepSection);
  protected readonly restrictions = inject(RestrictionSection);
  protected readonly templates = inject(TemplateSection);
  protected readonly hasFailed = signal(false);
  protected readonly previewPages = signal<FormSlide[]>([]);
  protected readonly logo = toSignal(from(this.utils.getAppLogo()));
  protected readonly helpCenterOptions = inject(AccountMenu).getMenuHelpCenterOptions();
  /**
   * `obstacle` is a getter behind a function, so it is read anew with each call: which fields are
   * incomplete changes while the author works.
   */
  private readonly unsaved = new UnsavedWork({
    save: () => this.save(),
    startAnew: () => this.startAnew(),
    leave: () => this.leave(),
    finishTyping: () => this.finishTyping(),
    obstacle: () => this.obstacle,
    keep: () => this.keepWork(),
  });
  /**
   * `translations` is initialised further down. That works because a computed signal runs its
   * function when it is first read, not when it is created.
   */
  protected readonly canSave = computed(
    () => this.unsaved.canSave() && !this.fields.invalid().size && !this.translations.isWorking(),
  );

  protected readonly translations = inject(FormTranslations);
  private readonly texts = new FormTexts();
  protected readonly isTranslating = signal(false);
  /** The form as the backend has it. */
  private stored: Definition = {};
  /**
   * Stays undefined until a save succeeds. `leave` relies on this to tell whether there is
   * anything new to hand back.
   */
  private lastSaved?: Definition;
  private place?: WorkPlace<FormWork>;
  /**
   * Never reset, just counted up. `save` compares the number before and after sending.
   */
  private changes = 0;
  /** The index of the open question of a lesson. It is kept, because a new question appears in the preview a moment later. */
  private openQuestion = 0;
  private readonly previewing = new DelayedTask();
  /**
   * Set when the QR code is shown for the first time. From then on `updatePreview` also updates
   * the phone.
   */
  private mirror?: Mirror<FormDefinition>;

  /**
   * `OpenForm` gets a function instead of the element, because the view is not drawn yet at this
   * moment. The settings must be in place before `open` begins.
   */
  override ngOnInit(): void {
    super.ngOnInit();
    this.openForm.creator = () => this.creator()?.nativeElement;
    this.fields.preventAutonaming = this.preventAutonaming;
    void this.open();
  }

  /**
   * A preview that still waits is dropped, so that it does not run for a page that is gone. If the
   * mirror cannot be ended, this is just logged, as nobody is left to react to it.
   */
  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.previewing.drop();
    this.fields.endWarning();
    this.mirror?.end().catch((error: unknown) => this.log.error('The mirror of the form stays.', error));
  }

  /**
   * Can be called again after a failure: it resets `hasFailed`, and `load` begins anew from copies
   * of the input.
   */
  protected async open(): Promise<void> {
    this.hasFailed.set(false);
    try {
      await this.load();
    } catch (error) {
      this.log.error('The form does not open.', error);
      this.hasFailed.set(true);
    }
  }

  /**
   * The steps build on each other: texts replace tokens before the draft is made of the form, and
   * the draft is fully connected before `draft.set` shows it to the page and the sections.
   */
  private async load(): Promise<void> {
    this.stored = deepCopy(this.missionDescription);
    // A form with the id `a1` gets the key `missiondescriptions/a1`. A form without an id gets
    // `missiondescriptions/`, so new forms of one collection share a key.
    this.place = this.kept.at(`${this.collectionName}/${this.missionDescription._id ?? ''}`);
    const kept = await this.place.resume(this.prefixTitle ?? 'CAUTION', this.missionDescription.title);
    if (kept) this.stored = kept.stored;
    // Kept work brings its texts along, so `loadTexts` is skipped for it below. Finding the
    // offered fields needs just the type of the form and can run at the same time.
    const form: Definition = kept ? this.texts.resume(kept) : deepCopy(this.missionDescription);
    await Promise.all([kept ? undefined : this.loadTexts(form), this.fields.findOffered(this.collectionName, form)]);
    // `openLesson` rewrites the slides of the form, so it must run before the draft is made. The
    // function that it returns needs the finished draft and is called right after.
    const follow = this.isLesson ? openLesson(form) : undefined;
    const draft = new CreatorDraft(form);
    follow?.(draft);
    this.texts.originals = draft.originals;
    this.fields.remember(draft);
    this.fields.follow(draft);
    void this.updatePreview(draft);
    // The page listens from here on, so the preparation above does not call `onDraftChanged`.
    draft.follow(() => this.onDraftChanged(draft));
    // `changed` marks the work as unsaved, but unlike `onDraftChanged` it does not schedule a
    // preview.
    const work = new TranslatedForm(draft, this.texts, this.isTranslator, {
      changed: () => this.noteChange(),
      rewritten: () => this.fields.closeEditors(),
      storeLanguages: (languages) => this.storeLanguages(languages),
    });
    this.translations.open(work);
    this.isTranslating.set(this.isTranslator);
    this.draft.set(draft);
    // Resumed work was never saved, so it counts as unsaved from the start. This comes after the
    // translations were opened, so that nothing noted during opening decides it.
    this.unsaved.isDirty.set(Boolean(kept));
    this.keepRead(['customFormFields'], () => this.templates.load());
  }

  /** Keeps unsaved changes on the device when the session has ended: then the author cannot be asked. */
  private async keepWork(): Promise<void> {
    const draft = this.draft();
    if (!draft) return;
    // What was typed last may be the only change, so it is taken over before `isDirty` is read.
    await this.finishTyping();
    if (this.unsaved.isDirty()) await this.place?.keep({ ...this.texts.keep(storageForm(draft)), stored: this.stored });
  }

  /** Translated forms contain tokens. Replaces them by the texts, which the author can read and change. */
  private async loadTexts(form: Definition): Promise<void> {
    const found = await this.definitions.findTexts(form);
    if (!found.length) return;
    // The language of the form itself comes first, then the one that its content reveals, and the
    // language of the user last. A form without texts to load has returned above and keeps its
    // `baseLanguage` as it is.
    form.baseLanguage ??= baseLanguageOf(form) ?? this.translate.getCurrentLanguage();
    this.texts.open(form, found);
  }

  protected get isLesson(): boolean {
    return this.missionDescription.type === 'lesson';
  }

  /**
   * The order decides: a lesson comes before a workflow, and a workflow before a board. A kanban
   * form with `hasWorkflow` gets the preview of a workflow. Once there is a draft, its values
   * count, as they can differ from the input.
   */
  protected get previewType(): FormType {
    if (this.isLesson) return 'form-creator-preview-lesson';
    const { hasWorkflow, type } = this.draft()?.form ?? this.missionDescription;
    if (hasWorkflow) return 'form-creator-preview-workflow';
    return type === 'kanban' ? 'form-creator-preview-kanban' : 'form-creator-preview';
  }

  /** What changes while the form is being saved is not in what was sent. */
  private noteChange(): void {
    this.changes++;
    this.unsaved.isDirty.set(true);
  }

  private onDraftChanged(draft: CreatorDraft): void {
    this.noteChange();
    this.fields.follow(draft);
    // Incomplete fields are judged at once, because `canSave` depends on them. Only the drawing
    // waits.
    this.previewing.put(async () => this.updatePreview(draft), BEFORE_PREVIEW);
  }

  /** The preview shows the page that the author edits. Of a lesson it shows each question as a page. */
  protected async followPage(): Promise<void> {
    await this.preview()?.goToSlide(this.isLesson ? this.openQuestion : (this.draft()?.pageIndex ?? 0));
  }

  /**
   * All questions of a lesson lie on one page of the creator, so `itemIndex` is also the page of
   * the preview: the third question has the index 2 and is shown as slide 2.
   */
  protected onBlockExpanded(event: Event & { detail?: { pageIndex: number; itemIndex: number } }): void {
    this.fields.onBlockExpanded(event);
    if (!this.isLesson || !event.detail) return;
    this.openQuestion = event.detail.itemIndex;
    void this.followPage();
  }

  private async updatePreview(draft: CreatorDraft): Promise<void> {
    // A new file gets its name appended behind a `#`, so the name travels with the address. It is
    // encoded because it may contain blanks or a `#` itself: `a b.png` becomes `#a%20b.png`.
    const pages = pageStorageForm(draft.slides);
    // The preview shows new pictures and videos before they are uploaded.
    await sendMedia(pages, async (medium) =>
      medium instanceof File ? `${pageAddress(medium)}#${encodeURIComponent(medium.name)}` : medium,
    );
    this.previewPages.set(pages);
    // The phone gets the draft and not `pages`, in which new media now have addresses made for
    // this preview.
    if (this.mirror) void this.updatePhone(draft, this.mirror);
  }

  /** Sends the changes to the phone that shows the form. New media are uploaded first, because the phone loads them from there. */
  private async updatePhone(draft: CreatorDraft, mirror: Mirror<FormDefinition>): Promise<void> {
    try {
      await this.definitions.sendMedia(draft.slides);
      // `LiveFormFlows` on the phone shows the slides, title and type. Settings beyond these stay
      // here.
      const { title, type, _id } = draft.form;
      mirror.publish({ _id, title, type, slides: pageStorageForm(draft.slides) });
    } catch (error) {
      // The next change is sent again with all media.
      this.log.error('The phone does not see the last change.', error);
    }
  }

  /** Shows a QR code. A phone that has scanned it shows each change at once. */
  protected async onShowQrCode(): Promise<void> {
    const draft = this.draft();
    if (!draft) return;
    try {
      await this.definitions.sendMedia(draft.slides);
    } catch (error) {
      this.log.error('The form does not get to the phone.', error);
      await this.dialog.alert('ERROR', 'UNKNOWN_ERROR', 'rejected', 'danger');
      return;
    }
    // Showing the code again uses the same mirror, so phones that scanned it earlier stay
    // connected. The update that follows needs the mirror and publishes the present form without
    // waiting for a change.
    this.mirror ??= this.mirrors.start<FormDefinition>('formcreator', this.session.tenant?._id);
    void this.updatePreview(draft);
    const code = await renderQrCode(this.mirror.address, document.createElement('canvas'), 'large', '', true);
    await this.dialog.alert('SHAREONMOBILE', 'SCANTOTRYFORM', null, 'with-code', code);
  }

  // Saving and leaving

  protected onSave(): Promise<boolean> {
    // `save` can also answer 'gone'. `UnsavedWork` deals with that and gives the caller a plain
    // boolean.
    return this.unsaved.save();
  }

  /**
   * Answers true when the form is stored, false when it is not and the draft stays unsaved, and
   * 'gone' when the form was deleted meanwhile. In the last case no message is shown from here.
   */
  private async save(): Promise<boolean | 'gone'> {
    const draft = this.draft();
    if (!draft) return false;
    if (this.network.isOffline()) {
      await this.dialog.alert('CAUTION', 'FORMSAVEOFFLINE');
      return false;
    }
    // The order matters: typed text is taken over first, then emptied options are removed, and
    // then the fields are judged. Judged earlier, a field could pass that the last input has made
    // incomplete.
    await this.finishTyping();
    this.fields.settleOptions();
    if (this.fields.invalid().size) {
      await this.dialog.alert('CAUTION', 'FORMINCOMPLETE');
      return false;
    }
    // Read after `finishTyping`, so that its changes count as sent. If this is 7 and the author
    // changes something during the upload, the counter is 8 at the end and the form stays unsaved.
    const changes = this.changes;
    const { collectionName, stored } = this;
    try {
      if (await this.isChangedElsewhere()) {
        const isSure = await this.dialog.confirm({ header: 'CAUTION', message: 'FORMCHANGEDELSEWHERE', cssClass: 'danger' });
        if (!isSure) return false;
      }
      const { sent, stored: saved } = await this.definitions.save(collectionName, draft, stored, this.texts);
      draft.form._id = saved._id;
      // The answer has the changes of others as well. They would look like changes by this author with the next save.
      this.stored = { ...deepCopy(sent), _lmt: saved._lmt };
      this.lastSaved = saved;
      this.translations.saved();
      await this.place?.forget();
    } catch (error) {
      // A deleted form that missions still need lies in the archive, but cannot be saved there.
      const isGone = async (id: string): Promise<boolean> =>
        statusOf(error) === 404 || this.forms.isDeleted(collectionName, id).catch(() => false);
      // Only a stored form whose save was refused can be gone. If the question whether it is
      // deleted fails too, it counts as an ordinary failure.
      if (stored._id && isRefused(error) && (await isGone(stored._id))) return 'gone';
      this.log.error('The form is not saved.', error);
      void this.openForm.tellSaved(false);
      return false;
    }
    this.unsaved.isDirty.set(this.changes !== changes);
    this.fields.remember(draft);
    if (collectionName === 'missiondescriptions') this.utils.campaignEdited$.emit(this.lastSaved as MissionDescription);
    void this.openForm.tellSaved(true);
    return true;
  }

  /** Makes a new form of the draft, with texts of its own. */
  private startAnew(): void {
    const draft = this.draft();
    if (!draft) return;
    // The texts are taken out before the draft begins anew. Both the form and the draft then get
    // the same new id, and the records start without noted changes or removals.
    const { form, records } = this.texts.keep(storageForm(draft));
    beginAnew(draft.form);
    form._id = draft.form._id = newObjectId();
    this.texts.resume({ form, records, changed: [], removed: [] });
    // Without an `_id` here, the next save finds no changes by others and cannot answer 'gone'
    // again.
    this.stored = {};
  }

  /**
   * A form that was never stored, or has no `_lmt`, counts as unchanged without a request. `save`
   * takes over the `_lmt` of its answer, so the author's own save is not mistaken for someone
   * else's.
   */
  private async isChangedElsewhere(): Promise<boolean> {
    const { _id, _lmt } = this.stored;
    return !!_id && !!_lmt && this.forms.hasMissionBeenModified(this.collectionName, _id, _lmt);
  }

  /** Stores new languages of the form at once, and answers those that others have added meanwhile. */
  private async storeLanguages(languages: readonly string[]): Promise<string[]> {
    const { collectionName, stored } = this;
    const { _id, languages: known = [] } = stored;
    // Asked before the languages are added, because adding them gives the form a new `_lmt`.
    const isLatest = !(await this.isChangedElsewhere());
    const saved = await this.forms.addLanguages(collectionName, _id ?? '', languages);
    stored.languages = saved.languages ?? [];
    // If others have changed the form, the old `_lmt` stays. Otherwise the next save would
    // overwrite their changes without asking.
    if (isLatest) stored._lmt = saved._lmt;
    // Compared with the languages known before the request. With `de` known, `fr` sent and `it`
    // added by others, the answer holds both `fr` and `it`.
    return stored.languages.filter((language) => !known.includes(language));
  }

  /** Takes over what the author has typed last, in the settings of fields and in the creator itself. */
  private async finishTyping(): Promise<void> {
    // Without open settings, or before the creator is drawn, there is nothing to wait for and this
    // resolves at once.
    const settings = this.settingsForms().map((form: { getData(): Promise<FormData> }) => form.getData());
    await Promise.all([...settings, this.creator()?.nativeElement.finishInputs()]);
  }

  /** The dialog calls this when the user presses Escape or goes back. */
  beforeDismiss(): Promise<void> {
    return this.onClose();
  }

  protected onClose(): Promise<void> {
    return this.unsaved.askToLeave();
  }

  /**
   * The key of the message that tells why the form cannot be saved, or undefined when no field is
   * incomplete.
   */
  private get obstacle(): string | undefined {
    if (!this.fields.invalid().size) return undefined;
    return this.missionDescription.type === 'mission' ? 'CANNOTSAVEINVALIDFIELDSTOLVARIN' : 'CANNOTSAVEINVALIDFIELDS';
  }

  /**
   * Kept work is forgotten before closing, so that the next opening of this form does not find it.
   */
  private async leave(): Promise<void> {
    await this.place?.forget();
    const result: CreatorCloseResult = {
      savedStateFromFormCreator: this.lastSaved,
      missionDescription: this.lastSaved ?? this.stored,
    };
    await this.closeModal(result);
  }
}
