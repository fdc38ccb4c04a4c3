import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { Field, Model } from './decorators';
import type { FormField } from './form-field';
import { choiceFieldTypes } from './shared/field-catalogue';
import { fieldTypePicker, whenType } from './shared/field-form';
import { picture } from './shared/pickers';

const T = FormFieldType;
const ofNumbers = whenType(T.number, T.numberpicker, T.range);
const ofPhotos = whenType(T.photo, T.multiphotos);

/** The settings of one field of a form, as its author sees them. They are written into the field itself. */
@Model({ className: 'FieldDefinitionForm' })
export class FieldDefinitionForm {
  @Field('FieldDefinitionForm', { type: T.text, required: true })
  title?: string;

  @Field('FieldDefinitionForm', { type: T.textarea })
  description?: string;

  @Field('FieldDefinitionForm', fieldTypePicker)
  type?: FormFieldType;

  // What it shows
  @Field('FieldDefinitionForm', { type: T.textarea, title: 'TEXT', language: 'html', ...whenType(T.information) })
  value?: string;

  @Field('FieldDefinitionForm', { ...picture, required: true, ...whenType(T.image) })
  image?: FormField['image'];

  @Field('FieldDefinitionForm', { type: T.url, ...whenType(T.link, T.videoplayer) })
  url?: string;

  // What can be answered
  @Field('FieldDefinitionForm', {
    type: T.multiinput,
    title: 'ANSWERCHOICES',
    isSimpleArray: true,
    columns: [{ label: 'ANSWERCHOICE', required: true }],
    required: true,
    ...whenType(...choiceFieldTypes, T.ranking),
  })
  values?: string[];

  @Field('FieldDefinitionForm', { type: T.toggle, title: 'SEVERALANSWERS', ...whenType(T.selectimage, T.user, T.location) })
  multiple?: boolean;

  @Field('FieldDefinitionForm', { type: T.number, title: 'SMALLESTNUMBER', ...ofNumbers })
  min?: number;

  @Field('FieldDefinitionForm', {
    type: T.number,
    title: 'LARGESTNUMBER',
    ...whenType(T.number, T.numberpicker, T.range, T.starrating),
  })
  max?: number;

  @Field('FieldDefinitionForm', { type: T.text, help: 'FORMULAHELP', required: true, ...whenType(T.formula) })
  formula?: string;

  @Field('FieldDefinitionForm', { type: T.toggle, ...ofPhotos })
  allowLibrary?: boolean;

  @Field('FieldDefinitionForm', { type: T.number, min: 0, ...whenType(T.multiphotos) })
  minPhotos?: number;

  @Field('FieldDefinitionForm', {
    type: T.number,
    min: 1,
    externalValidators: [{ externalFieldName: 'minPhotos', rule: 'higher' }],
    ...whenType(T.multiphotos),
  })
  maxPhotos?: number;

  // When it is asked
  @Field('FieldDefinitionForm', { type: T.toggle, title: 'ANSWERREQUIRED' })
  required?: boolean;

  @Field('FieldDefinitionForm', { type: T.toggle })
  hideMobile?: boolean;

  @Field('FieldDefinitionForm', { type: T.toggle, title: 'ALLOWFIELDCOMMENTS', section: 'ADVANCED' })
  allowComments?: boolean;

  @Field('FieldDefinitionForm', { type: T.toggle, title: 'ALLOWFIELDTASKS', section: 'ADVANCED' })
  allowTask?: boolean;
}
