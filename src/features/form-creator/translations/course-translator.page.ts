/** All texts of a course and its lessons, in all their languages. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, signal } from '@angular/core';
import { FormCreatorService } from '@core/services/form-creator.service';
import { LessonDescriptionsService } from '@core/services/learning/lesson-descriptions.service';
import { PlansService } from '@core/services/learning/plans.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-loader';
import { isDateAfter } from '@helpers/dates';
import { changedValues, deepCopy } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import type { FormDefinition } from '@models/form-definition/definition';
import { extractTranslationKeys } from '@models/form-definition/texts';
import { type TranslationEntry, translationFinder, translationsIn } from '@models/form-definition/translations';
import { is } from '@models/filters';
import type { Plan } from '@models/plan.model';
import { BasePage } from '@shell/pages/base.page';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { KeptWork, type WorkPlace } from '@shell/pages/kept-work';
import { UnsavedWork } from '@shell/pages/unsaved-work';
import { firstValueFrom } from 'rxjs';
import { DefinitionStore } from '../definition-store';
import { FormTranslations } from './form-translations';
import { FormTranslationsComponent } from './form-translations.component';
import { type CoursePart, type KeptCourse, TranslatedCourse, formOfPlan, renewPart } from './translated-course';

/**
 * Loads a course and its lessons with their texts into one object, which the translations service
 * provided here opens for editing. Each change marks the work as unsaved, and the UnsavedWork
 * object calls back to save, leave or keep it. Saving first takes in what others have stored
 * meanwhile, then writes the course and after it the lessons, because these carry a copy of their
 * section's title. Each part has a form that is edited and a before that holds its last known
 * stored state; finding changes depends on before being renewed after each save.
 */
const MEMBERS = ['title', 'text', 'slides', 'baseLanguage', 'languages'] as const;

@Component({
  selector: 'app-course-translator',
  host: { class: 'page' },
  imports: [FormTranslationsComponent, PageHeaderComponent, TranslatePipe],
  providers: [FormTranslations],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header closeIcon="close" (closed)="onClose()">
      {{ title() }}
      @if (!isTranslator || canSave()) {
        <zux-button slot="end" color="app-color" [disabled]="!canSave()" (click)="canSave() && onSave()">
          {{ 'ZUVEXASAVE' | translate }}
        </zux-button>
      }
    </app-page-header>
    @if (work()) {
      <app-form-translations />
    } @else {
      <zux-loader size="large" />
    }
  `,
  styles: `
    app-form-translations {
      flex: 1;
      min-height: 0;
    }
  `,
})
export class CourseTranslatorPageComponent extends BasePage {
  // Inputs
  planId = '';
  /**
   * For a translator the save button appears only when there is something to save; for others it
   * is visible but disabled until then.
   */
  isTranslator = false;

  private readonly plans = inject(PlansService);
  private readonly lessonDescriptions = inject(LessonDescriptionsService);
  private readonly forms = inject(FormCreatorService);
  private readonly definitions = inject(DefinitionStore);
  private readonly translations = inject(FormTranslations);
  /**
   * Undefined until everything is loaded. The template shows the loader meanwhile, and save and
   * keepWork have nothing to do.
   */
  protected readonly work = signal<TranslatedCourse | undefined>(undefined);
  protected readonly title = computed(() => translateStoredText(this.work()?.form.title ?? ''));
  private readonly kept = inject(KeptWork);
  private place?: WorkPlace<KeptCourse>;
  private readonly unsaved = new UnsavedWork({
    save: () => this.save(),
    leave: () => this.leave(),
    keep: () => this.keepWork(),
  });
  /**
   * Unsaved changes are not enough: while the translations are still working, saving has to wait.
   */
  protected readonly canSave = computed(() => this.unsaved.canSave() && !this.translations.isWorking());

  override ngOnInit(): void {
    super.ngOnInit();
    void this.open();
  }

  private async open(): Promise<void> {
    try {
      // The course and the lessons don't depend on each other and load together. Their texts need
      // the ids of both, so they are read afterwards.
      const [plan, lessons] = await Promise.all([firstValueFrom(this.plans.getById(this.planId, ['*'])), this.readLessons()]);
      if (!plan) throw new Error('There is no such course');
      const texts = await this.readTexts(plan, lessons);
      const work = new TranslatedCourse(plan, lessons, textsOf(texts), this.isTranslator, {
        changed: () => this.unsaved.isDirty.set(true),
        storeLanguages: (languages) => this.storeLanguages(languages),
      });
      // The planId is part of the place, so work kept for another course is not resumed here.
      this.place = this.kept.at(`translations/${this.planId}`);
      const kept = await this.place.resume('TRANSLATECOURSE', work.form.title);
      if (kept) work.resume(kept);
      // Set after resuming, whatever was reported as changed before. Resumed work is not stored
      // yet and counts as unsaved; a freshly loaded course does not.
      this.unsaved.isDirty.set(Boolean(kept));
      this.translations.open(work);
      // Comes last because it makes the template show the translations, which must be open by
      // then.
      this.work.set(work);
    } catch (error) {
      await this.utils.showGenericError(error);
      await this.closeModal();
    }
  }

  /** Keeps unsaved changes on the device when the session has ended: then the user cannot be asked. */
  private async keepWork(): Promise<void> {
    const work = this.work();
    // Without unsaved changes nothing is kept, so the next visit has nothing to resume.
    if (work && this.unsaved.isDirty()) await this.place?.keep(work.keep());
  }

  private async leave(): Promise<void> {
    // Removes the kept copy before closing; otherwise changes that the user has given up would be
    // offered again.
    await this.place?.forget();
    await this.closeModal();
  }

  private readLessons(): Promise<FormDefinition[]> {
    const filters = [[is('plansRef', 'inq', [this.planId]), is('lessonType', 'exists', true)]];
    const all = { collectionName: 'missiondescriptions', fields: ['*'], include: [], sorts: [{ colId: 'order', sort: 'asc' as const }], limit: -1 }; // prettier-ignore
    return firstValueFrom(this.broker.getAll<FormDefinition>({ ...all, filters, noCount: true }));
  }

  private async readTexts(plan: Plan, lessons: readonly FormDefinition[]): Promise<TranslationEntry[]> {
    // The course itself counts as an owner of texts. Lessons without an id drop out, as flatMap
    // swallows the empty list.
    const ids = [plan._id, ...lessons.flatMap(({ _id }) => _id ?? [])];
    const own = (await this.forms.getAllTranslations('inq', 'missionDescriptionRef', ids)).data;
    const known = new Set(own.map(({ key }) => key));
    // Lessons can contain tokens of texts that belong elsewhere. If a lesson uses k1 and k2 and
    // the first query found k1, the second asks for k2 alone; with nothing left to find it is
    // skipped.
    const others = lessons.flatMap(extractTranslationKeys).flatMap(({ key }) => (known.has(key) ? [] : [key]));
    return [...own, ...(others.length ? (await this.forms.getAllTranslations('inq', 'key', others)).data : [])];
  }

  /** Stores new languages at once, so that readers can use the texts that are translated already. */
  private async storeLanguages(languages: readonly string[]): Promise<string[]> {
    const { parts = [], course } = this.work() ?? {};
    // Takes the parts that are stored and have at least one stored text. The others get their
    // languages when they are saved, if they have texts by then.
    const stored = parts.filter(({ form, texts }) => form._id && texts.records.some(({ _id }) => _id));
    const added = await Promise.all(
      stored.map(async ({ form, before }) => {
        // The course is recognised by the identity of its form, since plans and lessons are in
        // different collections.
        const collectionName = form === course?.form ? 'plans' : 'missiondescriptions';
        const { languages: all = [] } = await this.forms.addLanguages(collectionName, form._id ?? '', languages);
        // Must be worked out before the next line overwrites the old list. With de and en before
        // and de, en and fr returned, the news is fr.
        const news = all.filter((language) => !before.languages?.includes(language));
        // Both states get the list, as the languages are stored already and should not count as a
        // change at the next save.
        before.languages = form.languages = all;
        return news;
      }),
    );
    // Several parts can report the same language, so duplicates are removed.
    return [...new Set(added.flat())];
  }

  /** Others may have saved the course and its lessons while somebody translated them. What they have changed stays. */
  private async renew(work: TranslatedCourse): Promise<{ plan: Plan; lessons: CoursePart[] }> {
    const [plan, lessons] = await Promise.all([firstValueFrom(this.plans.getById(this.planId, ['*'])), this.readLessons()]);
    if (!plan) throw new Error('There is no such course');
    // The course is turned into a form, so that it can be looked up and compared by _id just like
    // a lesson.
    const stored = new Map([formOfPlan(plan), ...lessons].map((form) => [form._id, form]));
    // A stored date later than the one in before means that somebody else has saved the part since
    // it was read.
    const changed = work.parts.filter(({ before }) => isDateAfter(stored.get(before._id)?._lmt, before._lmt));
    if (changed.length) {
      // Texts are read again only if some part has changed, which spares the requests in the usual
      // case.
      const find = textsOf(await this.readTexts(plan, lessons));
      for (const part of changed) {
        const form = stored.get(part.before._id) as FormDefinition;
        // Languages added by others are passed on while part.before still has the old list, so
        // this stands ahead of renewPart.
        this.translations.takeLanguages((form.languages ?? []).filter((language) => !part.before.languages?.includes(language)));
        renewPart(part, form, find(form));
      }
    }
    // Lessons that were deleted or taken out of the course in the meantime are left out and not
    // written.
    return { plan, lessons: work.lessons.filter(({ form }) => stored.has(form._id)) };
  }

  protected onSave(): Promise<boolean> {
    return this.unsaved.save();
  }

  private async save(): Promise<boolean> {
    const work = this.work();
    if (!work) return false;
    try {
      await this.utils.whileLoading(async () => {
        const { plan, lessons } = await this.renew(work);
        const sections = await this.saveCourse(work, plan);
        // One lesson after the other: if one fails, the rest is saved the next time.
        for (const part of lessons) await this.saveLesson(part, sections);
        // Reached only when all parts are stored. After a failure the kept copy and the unsaved
        // mark both stay.
        this.translations.saved();
        await this.place?.forget();
      });
      this.unsaved.isDirty.set(false);
      const message = this.translate.get('SAVESUCCESSFUL', { type: this.translate.get('COURSE') });
      void this.dialog.toast({ message, position: 'top', duration: 2000, showBackdrop: false, closable: false });
      return true;
    } catch (error) {
      await this.utils.showGenericError(error);
      // The error has been shown already; false tells the caller that the work is not saved, so it
      // must not be treated as done.
      return false;
    }
  }

  /** Returns the titles of the sections by their ids. */
  private async saveCourse({ course }: TranslatedCourse, plan: Plan): Promise<ReadonlyMap<unknown, string | undefined>> {
    const form = await this.withTokens(course);
    const { title, text: description, slides = [], baseLanguage, languages } = form;
    // Sections appear as slides of the course's form, and a slide's _id equals the section's uid.
    // If slide s1 is now called Start, the section with uid s1 gets that title; a section without
    // a matching title keeps its own.
    const titles = new Map(slides.map((slide) => [slide._id as unknown, slide.title]));
    const sections = plan.sections?.map((section) => ({ ...section, title: titles.get(section.uid) ?? section.title }));
    const edited: Partial<Plan> = { title, description, sections, baseLanguage, languages };
    // The plan passed along is the one that renew has just read, not the one from opening the
    // page.
    const { _lmt } = await firstValueFrom(this.broker.change('plans', edited, plan));
    // Takes over the new date. With the old one, the next save would mistake this save for
    // somebody else's.
    course.before = { ...form, _lmt };
    await this.definitions.dropTranslations(course.texts);
    return titles;
  }

  private async saveLesson(part: CoursePart, sections: ReadonlyMap<unknown, string | undefined>): Promise<void> {
    const form = await this.withTokens(part);
    const { sectionUid, section } = form as FormDefinition & { sectionUid?: string; section?: string };
    // Compares just the listed members with the last stored state. The list is spread because the
    // constant is a readonly tuple.
    const changes = changedValues(form, part.before, [...MEMBERS]);
    const title = sections.get(sectionUid);
    // A renamed section reaches its lessons here: a lesson with section Basics gets Start even if
    // none of its own texts changed. Without a title for the section nothing is written.
    if (title && title !== section) Object.assign(changes, { section: title });
    const _id = form._id as string;
    // With no changes the request is skipped and saved is false.
    const saved = Object.keys(changes).length > 0 && (await firstValueFrom(this.lessonDescriptions.update({ ...changes, _id })));
    // Spreading false adds nothing, so an unchanged lesson keeps its old date.
    part.before = { ...form, ...(saved && { _lmt: saved._lmt }) };
    await this.definitions.dropTranslations(part.texts);
  }

  private async withTokens({ form, texts }: CoursePart): Promise<FormDefinition> {
    const { baseLanguage, languages } = this.work()?.form ?? {};
    const isTranslated = texts.records.length > 0;
    // saveTexts gets a deep copy, so the form that is being edited stays untouched. A part with
    // text records takes the languages of the whole course; one without keeps its own.
    const stored = { ...deepCopy(form), ...(isTranslated && { baseLanguage, languages: [...(languages ?? [])] }) };
    if (isTranslated) await this.definitions.saveTexts(stored, texts);
    return stored;
  }

  /** The dialog calls this when the user presses Escape or goes back. */
  beforeDismiss(): Promise<void> {
    return this.onClose();
  }

  protected onClose(): Promise<void> {
    return this.unsaved.askToLeave();
  }
}

/** The texts that belong to the form, and other texts whose tokens it contains. */
function textsOf(all: readonly TranslationEntry[]) {
  // Built once for all texts and shared by the calls for the single forms.
  const find = translationFinder(all);
  return (form: FormDefinition): TranslationEntry[] => {
    const { title, text, slides } = form;
    const own = all.filter(({ missionDescriptionRef }) => missionDescriptionRef === form._id);
    // A text can both belong to the form and be used in it by its token; the Set keeps such an
    // entry once.
    return [...new Set([...own, ...translationsIn([title, text, slides], find)])];
  };
}
