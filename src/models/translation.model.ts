import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { AVAILABLE_LANGUAGES } from '@design-system/foundation/helpers/locales';
import { TEXT_LANGUAGES } from '@design-system/foundation/helpers/text-languages';
import { Field, Model, Searchable } from './decorators';
import type { ModelClass } from './model-metadata';
import { ModelRegistry } from './model-registry';
import { Entity } from './shared/entity';
import { groupPicker, languagePicker } from './shared/pickers';
import { query } from './shared/relations';

const { text, toggle, number } = FormFieldType;

/** A field for each language that texts are translated into. */
function Translated() {
  return (_target: ModelClass): void => {
    for (const language of TEXT_LANGUAGES) {
      const title = language.toUpperCase();
      const field = { name: language, filterName: language, title, type: text, filterable: true };
      // Few companies need many.
      const isRare = !AVAILABLE_LANGUAGES.includes(language);
      ModelRegistry.addFormField('Translation', {
        ...field,
        ...(isRare && { secondary: true, columnDefinition: { hide: true } }),
      });
      ModelRegistry.addSearchableField('Translation', language);
    }
  };
}

/** A text of the tenant in all languages. Forms hold its key between two "%". */
@Model({ className: 'Translation', collectionName: 'translations', icon: 'translate', ...query() })
@Translated()
export class Translation extends Entity {
  @Searchable('Translation')
  @Field('Translation', { type: text, title: 'TRANSLATIONKEY', required: true, filterable: true, sortable: true })
  key!: string;

  /** The text as it was written. */
  @Searchable('Translation')
  @Field('Translation', { type: text, title: 'TEXT', filterable: true })
  value?: string;

  /** The language of `value`. */
  @Field('Translation', { ...languagePicker, required: true, filterable: true })
  language?: string;

  // What it may be chosen for
  @Field('Translation', { type: toggle, filterable: true })
  isReject?: boolean;

  @Field('Translation', { type: toggle, filterable: true })
  isPhotoAnnotation?: boolean;

  @Field('Translation', { type: toggle, filterable: true })
  isVisitType?: boolean;

  @Field('Translation', { type: toggle, filterable: true })
  isCalendarEventType?: boolean;

  @Field('Translation', {
    ...groupPicker,
    title: 'GROUPS',
    clearable: true,
    columnDefinition: { hide: true, cellRenderer: 'groupRenderer' },
  })
  group?: string[];

  /** The form, lesson or course that the text belongs to. */
  @Field('Translation', {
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

  @Field('Translation', { type: number, visible: false, sortable: true })
  order?: number;

  /** The text in a language, by its code. */
  [language: string]: unknown;

  /** Where in the form it stands: "campaign", "slide", "field", "scoring", "lesson", "course" or "section" … */
  location?: string;
  /** … and the path of the text in there. */
  type?: string;
}
