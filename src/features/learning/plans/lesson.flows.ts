/** Creates and edits lessons: new ones, copies of others, and learning packages that were made elsewhere. */
import { EventEmitter, Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { type LessonDescription, LessonDescriptionsService } from '@core/services/learning/lesson-descriptions.service';
import { PlanCopies } from '@core/services/learning/plan-copies.service';
import { ScormCloudService } from '@core/services/learning/scorm-cloud.service';
import { StoredTexts } from '@core/services/stored-texts';
import { DialogService } from '@core/ui/dialog.service';
import { LESSON_KINDS, lessonTypeName } from '@helpers/lessons';
import { FormFieldType as T } from '@helpers/field-types';
import { generateUniqueId, newObjectId } from '@helpers/ids';
import { changedValues } from '@helpers/objects';
import { MappingService } from '@forms/exchange/mapping.service';
import type { FormField } from '@models';
import { type Filters, is } from '@models/filters';
import type { Scorm } from '@models/scorm.model';
import { type Pages, type RenderedForm, fieldOfFirstPage } from '@models/shared/form-hooks';
import { FormThenSave, NotAcceptable } from '@shell/dialogs/form-then-save';
import { firstValueFrom } from 'rxjs';

/**
 * With data the lesson is edited, and the place is ignored: change gets only the lesson and the
 * answers. Without it a new lesson is made at this place.
 */
export interface LessonPlace {
  planRef: string;
  groupsIds?: string[];
  orderInPlan: number;
  orderInSection: number;
  sectionUid: string;
  sectionTitle: string;
  /** The lesson to edit. */
  data?: LessonDescription;
}

interface Answers extends Partial<LessonDescription> {
  existinglesson?: string;
  lessontemplate?: string;
  package?: File;
}

// prettier-ignore
const SETTINGS = [
  'title', 'points', 'duration', 'badgeRef', 'preventRetry', 'minValue', 'showAnswers', 'pointsPerQuestion',
  'timerEnabled',
] as const;

/**
 * A condition in the language of the form: true while neither a lesson nor a template is chosen. A
 * copy takes its settings from its source, so the other fields are then hidden.
 */
const isNew = 'length("existinglesson")==0 and length("lessontemplate")==0';
/**
 * ofTypes('scorm', 'quizz') gives (lessonType == "scorm" or lessonType == "quizz"). The brackets
 * keep the or together when fieldsOf puts another condition with and before it.
 */
const ofTypes = (...types: string[]) => `(${types.map((type) => `lessonType == "${type}"`).join(' or ')})`;

const ofType = (type: unknown): Filters => [[is('lessonType', 'eq', type)]];

/** Offers existing lessons of the chosen type only. */
function offerLessons(type: unknown, data: Answers, _field: FormField, pages: Pages, form: RenderedForm): void {
  for (const name of ['existinglesson', 'lessontemplate'] as const) {
    const picker = fieldOfFirstPage(pages, name);
    if (!picker) continue;
    picker.filters = ofType(type);
    // A lesson chosen before may be of another type, so it is dropped along with the old filter,
    // before the field is updated.
    data[name] = undefined;
    form.forceFieldUpdate(picker);
  }
}

function fieldsOf(lesson?: LessonDescription): FormField[] {
  // The form for editing has no pickers, so there a condition stands alone; for a new lesson it is
  // joined to isNew.
  const when = (condition: string): object => (lesson ? { condition } : { condition: `${isNew} and ${condition}` });
  const always = lesson ? {} : { condition: isNew };
  const lessons = { type: T.autocomplete, idOnly: true, clearable: true, icon: 'lesson' };
  const isQuiz = ofTypes('quizz', 'timedquizz', 'confidencequiz');
  return [
    { name: 'title', type: T.text, required: true, ...always },
    ...(lesson
      ? []
      : [
          {
            name: 'lessonType',
            title: 'ZUVEXATYPE',
            type: T.autocomplete,
            required: true,
            idOnly: true,
            isLocal: true,
            translate: true,
            clearable: false,
            ...always,
            values: LESSON_KINDS.map((_id) => ({ _id, title: lessonTypeName(_id) })),
            onChange: offerLessons,
          },
          {
            name: 'package',
            title: 'PACKAGEFILE',
            help: 'SCORMHELP',
            type: T.documentuploader,
            required: true,
            extensions: ['zip'],
            ...when(ofTypes('scorm')),
          },
        ]),
    // The points of a confidence quiz follow from its questions.
    { name: 'points', type: T.number, min: 0, ...when('lessonType != "confidencequiz"') },
    { name: 'duration', title: 'LESSONMINUTES', type: T.number, min: 0, ...always },
    { name: 'minValue', title: 'MINRIGHTANSWERS', help: 'MINRIGHTANSWERSHELP', type: T.number, min: 0, ...when(isQuiz) },
    { name: 'pointsPerQuestion', title: 'POINTSPERRIGHTANSWER', type: T.number, min: 0, ...when(ofTypes('confidencequiz')) },
    { name: 'showAnswers', title: 'SHOWLESSONANSWERS', type: T.toggle, ...when(isQuiz) },
    { name: 'preventRetry', title: 'PREVENTLESSONRETRY', type: T.toggle, ...always },
    { name: 'badgeRef', title: 'BADGE', type: T.autocomplete, collectionName: 'badges', idOnly: true, clearable: true, icon: 'medal', ...always }, // prettier-ignore
    ...(lesson
      ? []
      : [
          { ...lessons, name: 'existinglesson', title: 'EXISTINGLESSON', placeholder: 'CHOOSELESSON', collectionName: 'missiondescriptions', filters: ofType('quizz') }, // prettier-ignore
          { ...lessons, name: 'lessontemplate', title: 'LESSONTEMPLATE', collectionName: 'missiondescriptiontemplates', filters: ofType('quizz') }, // prettier-ignore
        ]),
  ] as FormField[];
}

/**
 * One form serves both cases: showLessonUpsert opens it and hands over a function that saves,
 * which calls change or create. A new lesson is either a copy or built from the answers, with an
 * uploaded package if its type needs one.
 */
@Injectable({ providedIn: 'root' })
export class LessonFlows {
  private readonly broker = inject(BrokerService);
  private readonly dialog = inject(DialogService);
  private readonly lessons = inject(LessonDescriptionsService);
  private readonly copies = inject(PlanCopies);
  private readonly packages = inject(ScormCloudService);
  private readonly mapping = inject(MappingService);
  private readonly formThenSave = inject(FormThenSave);
  private readonly texts = inject(StoredTexts);

  /** Null if nothing was saved. */
  async showLessonUpsert({ data, ...place }: LessonPlace): Promise<LessonDescription | null> {
    const options = {
      formDefinition: fieldsOf(data),
      title: data ? 'UPDATELESSON' : 'NEWLESSON',
      height: 'medium' as const,
      noTenant: true,
    };
    // Undefined for a new lesson, which is why shown and close are reached with ?. below.
    const texts = data && (await this.texts.open(data, ['title']));
    // The type quizz has to match the first filters of the two pickers, as offerLessons only
    // adapts them when the type changes.
    const begin = data
      ? { ...data, ...texts?.shown }
      : { lessonType: 'quizz', points: 10, pointsPerQuestion: 10, duration: 5, showAnswers: true };
    // Lives as long as the form, outside the function that saves, so a second try after an error
    // finds the packages of the first.
    const packages = new Map<File, Scorm>();
    return this.formThenSave.open({ data: begin, options }, async (answers: Answers, _, newId) => {
      await texts?.close(answers);
      return data ? this.change(data, answers) : this.create(place, answers, newId(), packages);
    });
  }

  private async change(lesson: LessonDescription, answers: Answers): Promise<LessonDescription> {
    // Only the names in SETTINGS can change, so the type of a lesson stays. If just the points
    // went from 10 to 20, update gets points 20 and the id.
    const changes = changedValues(answers, lesson, [...SETTINGS]);
    return { ...lesson, ...changes, ...(await firstValueFrom(this.lessons.update({ ...changes, _id: lesson._id }))) };
  }

  /** `packages` are those that an earlier try has uploaded. */
  private async create(
    place: Omit<LessonPlace, 'data'>,
    answers: Answers,
    _id: string,
    packages: Map<File, Scorm>,
  ): Promise<LessonDescription> {
    const { existinglesson, lessontemplate, package: file, ...settings } = answers;
    // Comes after the settings when the lesson is put together, so the place wins over an answer
    // of the same name.
    const where = {
      plansRef: [place.planRef],
      group: place.groupsIds,
      order: place.orderInPlan,
      orderInSection: place.orderInSection,
      sectionUid: place.sectionUid,
      section: place.sectionTitle,
    };
    const chosen = existinglesson ?? lessontemplate;
    if (chosen) {
      const collectionName = existinglesson ? 'missiondescriptions' : 'missiondescriptiontemplates';
      const source = await firstValueFrom(this.broker.getById<LessonDescription>(collectionName, chosen, ['*']));
      if (!source) throw new NotAcceptable('LESSONGONE');
      return this.copies.saveClonedLessonAndCreateTranslations(source, { ...where, _id, type: 'lesson' }, !!existinglesson);
    }
    // A file left over from another type is ignored, and a package in the map is not uploaded
    // again.
    const scorm = settings.lessonType === 'scorm' && file ? (packages.get(file) ?? (await this.takePackage(file))) : undefined;
    // Remembered before the lesson is saved: if that fails, the next try uses the package again
    // instead of uploading it twice.
    if (scorm && file) packages.set(file, scorm);
    const slides = scorm && [{ title: 'placeholder', items: [fieldOf(scorm)] }];
    // Follows from the type and stands after the settings, so it overrides an answer of that name.
    const timerEnabled = settings.lessonType === 'timedquizz';
    const lesson = { ...settings, ...where, _id, type: 'lesson', timerEnabled, ...(slides && { slides }) };
    return firstValueFrom(
      this.broker.upsert('missiondescriptions', lesson, undefined, false, true),
    ) as Promise<LessonDescription>;
  }

  /** Uploads a learning package, and returns the record by which lessons refer to it. */
  private async takePackage(file: File): Promise<Scorm> {
    const progressEvent = new EventEmitter<number>();
    // As closable is false, the finally below has to take the toast away, on success and on
    // failure. It shares progressEvent with the upload, whose progress it thus receives.
    const toast = await this.dialog.createToast({
      message: 'PACKAGEUPLOADING',
      position: 'top',
      duration: 0,
      showBackdrop: true,
      closable: false,
      progressEvent,
    });
    try {
      const taken = await this.mapping.uploadScormCloud({ document: file }, progressEvent);
      // A missing answer, importResult or course gives an empty object, so the check below throws
      // PACKAGENOTREAD instead of a TypeError.
      const { _id: scormCloudId, title } = (taken?.importResult?.course ?? {}) as Partial<Scorm>;
      if (!scormCloudId) throw new Error('PACKAGENOTREAD');
      const scorm = { _id: newObjectId(), title: title ?? file.name, scormCloudId };
      const saved = await firstValueFrom(this.broker.upsert('scorms', scorm, undefined, false, true));
      const frameset = { settingId: 'PlayerScoLaunchType', value: 'FRAMESET', explicit: false };
      await this.packages.updateScormConfiguration(scorm, [frameset]);
      return saved as Scorm;
    } catch (error) {
      // Tells the user why the package was refused.
      const { message } = error as Error;
      // PACKAGENOTREAD fits the pattern and reaches the form as NotAcceptable. A message with
      // spaces or small letters does not fit, and its error is thrown on unchanged.
      throw /^PACKAGE[A-Z]+$/.test(message) ? new NotAcceptable(message) : error;
    } finally {
      await toast.dismiss();
    }
  }
}

/**
 * Defined below the class but called only when a lesson is saved, after the module has loaded.
 * Copies three properties of the record into the field, not the whole record.
 */
const fieldOf = ({ _id, title, scormCloudId }: Scorm): FormField =>
  ({ name: generateUniqueId(), type: T.scorm, title, required: true, scorm: { _id, title, scormCloudId } }) as FormField;
