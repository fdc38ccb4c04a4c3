/*
 * Builds the form in which one step of a flow is set up. A single class serves several kinds of
 * step: the conditions compare `type`, and for some fields also `readonly`, to decide which inputs
 * apply. The small helpers at the top write those conditions and share the settings of the inputs
 * that pick custom forms.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { iconPicker } from './shared/pickers';
import { onTileDatasetChange } from './shared/tile-form';

const { text, textarea, toggle, autocomplete, multiinput, querybuilder } = FormFieldType;
const customform = { type: autocomplete, collectionName: 'customforms', idOnly: true } as const;
/**
 * `isOneOf('openalert', 'openconfirm')` gives `type == "openalert" or type == "openconfirm"`. The
 * result has no brackets, so add them before joining it to another condition with `and`.
 */
const isOneOf = (...types: string[]): string => types.map((type) => `type == "${type}"`).join(' or ');
const whenEditable = 'type == "openform" and not (readonly==1)';

/** The settings for one step of a flow in an app. Its `type` has been chosen before. */
@Model({ className: 'CustomActionConfig' })
export class CustomActionConfig {
  @Field({ type: textarea, title: 'ACTIONDESCRIPTION' })
  description?: string;

  @Field({
    type: text,
    required: true,
    condition: isOneOf('openform', 'openalert', 'openactionsheet', 'openconfirm'),
  })
  title?: string;

  @Field({ ...customform, title: 'FORM', required: true, condition: isOneOf('openform') })
  formRef?: string;

  @Field({ type: toggle, condition: isOneOf('openform') })
  readonly?: boolean;

  @Field({ type: text, condition: whenEditable })
  saveText?: string;

  @Field({ type: toggle, condition: whenEditable })
  showSaveAsFooter?: boolean;

  /**
   * The order matters: `type` after the spread replaces the autocomplete of `customform`, while
   * its collection and `idOnly` stay.
   */
  @Field({
    ...customform,
    type: multiinput,
    isSimpleArray: true,
    columns: [{ label: 'VALUE', required: false }],
    required: true,
    condition: isOneOf('openactionsheet'),
  })
  values?: string[];

  @Field({ type: textarea, description: 'STEPVALUEINTEXT', condition: isOneOf('openalert', 'openconfirm') })
  text?: string;

  @Field({ ...iconPicker, condition: isOneOf('openalert', 'openconfirm') })
  icon?: string;

  @Field({
    type: autocomplete,
    title: 'PAGE',
    entityType: 'pages',
    idOnly: true,
    required: true,
    condition: isOneOf('openmodal'),
  })
  pageRef?: string;

  /**
   * The filter leaves out datasets with `isExtended` set, which add fields to another model. With
   * no `idOnly` here, the value is an object with `_id`; `completeField` makes its filter name
   * `customModelRef`.
   */
  @Field({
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

  @Field({ type: toggle, condition: isOneOf('savetodb') })
  forceCreate?: boolean;

  @Field({
    type: querybuilder,
    description: 'STEPVALUEINQUERY',
    includeSessionValues: true,
    includeStepValue: true,
    condition: isOneOf('fetchdata'),
  })
  query?: unknown;

  /**
   * Has no input of its own, yet nearly all conditions above read it.
   */
  type?: string;
}
