import { FormFieldType } from '@helpers/field-types';
import { AVAILABLE_LANGUAGES } from '@helpers/locales';
import { TEXT_LANGUAGES } from '@helpers/text-languages';
import { Field, Model, Searchable, describeModel } from './decorators';
import type { ModelClass } from './model-metadata';
import { ModelRegistry } from './model-registry';
import { Entity } from './shared/entity';
import { groupPicker, languagePicker } from './shared/pickers';
import { query } from './shared/relations';

const { text, toggle, number } = FormFieldType;

/** Adds a field for each language into which texts can be translated. */
function Translated() {
  return (target: ModelClass): void => {
    for (const language of TEXT_LANGUAGES) {
      const title = language.toUpperCase();
      const field = { name: language, filterName: language, title, type: text, filterable: true };
      // Few companies need further languages, so these fields are hidden at first.
      const isRare = !AVAILABLE_LANGUAGES.includes(language);
      const rarely = isRare && { fold: 'SELDOMNEEDED', columnDefinition: { hide: true } };
      describeModel(target, (className) => {
        ModelRegistry.addFormField(className, { ...field, ...rarely });
        ModelRegistry.addSearchableField(className, language);
      });
    }
  };
}

/** A text of the company in all languages. Forms contain its key between two "%". */
@Model({ className: 'Translation', collectionName: 'translations', icon: 'translate', ...query() })
@Translated()
export class Translation extends Entity {
  @Searchable()
  @Field({
    type: text,
    title: 'TRANSLATIONKEY',
    required: true,
    filterable: true,
    sortable: true,
    columnDefinition: { cellRenderer: 'keyRenderer' },
  })
  key!: string;

  /** The original text. */
  @Searchable()
  @Field({ type: text, title: 'TEXT', filterable: true })
  value?: string;

  /** The language of `value`. */
  @Field({ ...languagePicker, required: true, filterable: true })
  language?: string;

  // The purposes for which the text can be chosen
  @Field({ type: toggle, filterable: true })
  isReject?: boolean;

  @Field({ type: toggle, filterable: true })
  isPhotoAnnotation?: boolean;

  @Field({ type: toggle, filterable: true })
  isVisitType?: boolean;

  @Field({ type: toggle, filterable: true })
  isCalendarEventType?: boolean;

  @Field({
    ...groupPicker,
    title: 'GROUPS',
    clearable: true,
    columnDefinition: { hide: true, cellRenderer: 'groupRenderer' },
  })
  group?: string[];

  /** The form, lesson or course to which the text belongs. */
  @Field({
    type: FormFieldType.autocomplete,
    title: 'FORM',
    collectionName: 'missiondescriptions',
    idOnly: true,
    readonly: true,
    filterable: true,
    icon: 'campaign',
    columnDefinition: { hide: true },
  })
  missionDescriptionRef?: string;

  @Field({ type: number, visible: false, sortable: true })
  order?: number;

  /** The text in each language, under the language's code. */
  [language: string]: unknown;

  /** The part of the form that contains the text: "campaign", "slide", "field", "scoring", "lesson", "course" or "section" … */
  location?: string;
  /** … and the path of the text in that part. */
  type?: string;
}
