import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { iconPicker } from './shared/pickers';
import { onTileDatasetChange } from './shared/tile-form';

const { text, textarea, toggle, autocomplete, multiinput, querybuilder } = FormFieldType;
const customform = { type: autocomplete, collectionName: 'customforms', idOnly: true } as const;
const isOneOf = (...types: string[]): string => types.map((type) => `type == "${type}"`).join(' or ');
const whenEditable = 'type == "openform" and not (readonly==1)';

/** The settings for one step of a flow in an app. Its `type` has been chosen before. */
@Model({ className: 'CustomActionConfig' })
export class CustomActionConfig {
  @Field('CustomActionConfig', { type: textarea, title: 'ACTIONDESCRIPTION' })
  description?: string;

  @Field('CustomActionConfig', {
    type: text,
    required: true,
    condition: isOneOf('openform', 'openalert', 'openactionsheet', 'openconfirm'),
  })
  title?: string;

  @Field('CustomActionConfig', { ...customform, title: 'FORM', required: true, condition: isOneOf('openform') })
  formRef?: string;

  @Field('CustomActionConfig', { type: toggle, condition: isOneOf('openform') })
  readonly?: boolean;

  @Field('CustomActionConfig', { type: text, condition: whenEditable })
  saveText?: string;

  @Field('CustomActionConfig', { type: toggle, condition: whenEditable })
  showSaveAsFooter?: boolean;

  @Field('CustomActionConfig', {
    ...customform,
    type: multiinput,
    isSimpleArray: true,
    columns: [{ label: 'VALUE', required: false }],
    required: true,
    condition: isOneOf('openactionsheet'),
  })
  values?: string[];

  @Field('CustomActionConfig', { type: textarea, description: 'STEPVALUEINTEXT', condition: isOneOf('openalert', 'openconfirm') })
  text?: string;

  @Field('CustomActionConfig', { ...iconPicker, condition: isOneOf('openalert', 'openconfirm') })
  icon?: string;

  @Field('CustomActionConfig', {
    type: autocomplete,
    title: 'PAGE',
    entityType: 'pages',
    idOnly: true,
    required: true,
    condition: isOneOf('openmodal'),
  })
  pageRef?: string;

  @Field('CustomActionConfig', {
    type: autocomplete,
    title: 'SELECTDATASET',
    collectionName: 'custommodels',
    filters: [[{ field: 'isExtended', operator: { _id: 'neq' }, value: true }]],
    required: true,
    condition: isOneOf('fetchdata', 'savetodb', 'updatedata'),
    placeholder: 'SELECTDATASET',
    translate: true,
    clearable: false,
    allowCreate: true,
    onChange: onTileDatasetChange,
  })
  customModel?: { _id: string; name?: string };
  customModelRef?: string;

  @Field('CustomActionConfig', { type: toggle, condition: isOneOf('savetodb') })
  forceCreate?: boolean;

  @Field('CustomActionConfig', {
    type: querybuilder,
    description: 'STEPVALUEINQUERY',
    includeSessionValues: true,
    includeStepValue: true,
    condition: isOneOf('fetchdata'),
  })
  query?: unknown;

  type?: string;
}
