/** Draws one question of a page: its frame, its input, and what else belongs to it. */
import { type TemplateResult, html, nothing } from 'lit';
import { guard } from 'lit/directives/guard.js';
import { loadElement } from '@design-system/element-registry';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/fields/zux-form-input-container';
import { userMarkup } from '@design-system/foundation/fields/user-markup';
import { isChoiceField, isMediaField } from '@helpers/conditions/field-kinds';
import { getFieldValue } from '@helpers/conditions/field-value';
import { FormFieldType } from '@helpers/field-types';
import { escapeMarkup } from '@helpers/markup';
import { getAtPath, isEmptyValue } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { animationsDisabled } from '@helpers/timelines';
import type { FieldState } from '../rules/form-state';
import { drawableTag } from './element-code';
import { isButton, isSchedule } from './form-chrome';
import { type Properties, elementOf, ownProperties } from './field-elements';
import { validatorsOf } from './field-validators';
import type { FormData, FormPage, FormQuestion } from './form-options';
import { inputElement } from './input-element';
import { getExtraData } from './photo-answers';
import type { ZuxFormDynamic } from './zux-form-dynamic';

/** An input to draw, with the present answer or an earlier one. */
export interface InputRequest {
  field: FormQuestion;
  /** The answers from which the value is read. */
  data: FormData;
  /**
   * Gives visibility, requirement and disabling. Whether the input is read-only comes from
   * `readonly` of the request, not from this state.
   */
  state: FieldState;
  /** The index of the field on its page. */
  inputIndex: number;
  readonly: boolean;
  cssClass?: string;
  /**
   * An earlier answer. Its extra data come from `data` instead of the form's current answers, the
   * input gets no name, and no tasks are drawn beside it.
   */
  isHistory?: boolean;
  /** An author has written the question. */
  isAuthored?: boolean;
}

/** Draws a question, but only if something about it has changed: a key press should not draw two hundred questions anew. */
export function renderField(form: ZuxFormDynamic, page: FormPage, field: FormQuestion, inputIndex: number, isLast: boolean) {
  const state = form.answers.stateOf(field);
  // A button is left to the form's extras before any tag is looked up, and one that is not inline
  // or not visible draws nothing.
  if (isButton(field)) return field.inline && state?.visible ? form.extras?.renderButton(form, field) : nothing;
  const tag = drawableTag(tagOf(field));
  if (!state || !tag) return nothing;
  const { visible, readonly, required, disabled } = state;
  // Marks go by name, so two fields of the same name are marked together.
  const isMarked = form.wrong.marked.has(field.name);
  // Worked out for video players alone. Other types get false on every page, so that turning pages
  // does not draw them anew.
  const isShown = field.type === FormFieldType.videoplayer && form.isPageShown(page);
  // The validity counts only for schedules, which have a right side. For other fields a change of
  // validity alone causes no new drawing.
  const isGood = isSchedule(field) && state.validity;
  // Only pages of stored forms have an id. Lessons show each question on a page of its own.
  const isAuthored = page._id !== undefined || form.isLesson;
  // Runs only when an entry of the list below has changed. Whatever the row reads must therefore
  // show up in that list, or a change to it stays unseen until some other entry changes.
  const draw = () =>
    renderRow(form, { field, data: form.currentData, state, inputIndex, readonly, isAuthored }, isMarked, isLast, isShown);
  // This field shows the other answers.
  if (field.type === FormFieldType.renderer) return draw();
  // Entries are compared by identity, one by one. A `field` object that is changed in place counts
  // as the same, while a replaced one causes a new drawing.
  return guard(
    [
      field,
      tag,
      visible,
      readonly,
      required,
      disabled,
      isMarked,
      isLast,
      isShown,
      isGood,
      form.answers.revisionOf(field),
      form.look,
    ],
    draw,
  );
}

/** The element of a field. A question that can be answered several times is drawn as a list of inputs. */
export const tagOf = (field: FormQuestion): string => (field.repeatable ? 'zux-form-multi-input' : elementOf(field).tag);

/**
 * Builds the whole row even for a hidden question and hides it with an attribute, so the input
 * element and what the user has entered in it survive until the question is visible again.
 */
function renderRow(form: ZuxFormDynamic, request: InputRequest, isMarked: boolean, isLast: boolean, isShown: boolean) {
  const { field, data, readonly, state, isAuthored = false } = request;
  // Reads what is stored under the answer: for a field named "floor", the suffix ".comments" reads
  // the path "floor.comments". The type argument is not checked at run time.
  const side = <Value>(suffix: string): Value | undefined => getAtPath<Value>(data, field.name + suffix);
  const kind = `${field.type ?? ''} ${field.language === 'html' ? 'rich-text' : ''}`;
  return html`
    <div class=${`field-placeholder ${kind} ${isLast ? 'last' : ''}`} ?hidden=${!state.visible}>
      <zux-form-input-container
        .field=${field}
        .comments=${side<string>('.comments')}
        .time=${side<string>('.time')}
        .isOfRecord=${form.isOfRecord}
        .animated=${form.animated}
        ?readonly=${readonly}
        .required=${state.required}
        ?invalid=${isMarked}
        ?isLesson=${form.isLesson}
        ?isAuthored=${isAuthored}
        ?isPreview=${form.isLessonPreview}
        ?hideOptional=${form.hideOptional}
        ?forceReadonly=${form.forceReadonly}
        ?forceDescription=${form.forceDescription}
        showDescriptionAndTitle
        class=${form.isSideBySide ? 'side-by-side' : ''}
      >
        ${renderInput(form, request, isShown)}
      </zux-form-input-container>
      ${isSchedule(field) ? form.extras?.renderRightSide(form, field) : nothing} ${renderTranslation(form, request)}
      ${renderTasks(form, request)} ${renderHelp(field)} ${field.allowHistory ? form.extras?.renderHistory(form, field) : nothing}
    </div>
  `;
}

/**
 * Serves present and earlier answers alike. It collects the properties and leaves it to
 * `inputElement` to create the element once and afterwards set only what differs.
 */
export function renderInput(form: ZuxFormDynamic, request: InputRequest, isShown = true) {
  const { field, isHistory } = request;
  const tag = drawableTag(tagOf(field));
  if (!tag) return nothing;
  // The handler's result is drawn as it is. No input element is created here, so `addInput` is not
  // called for such a field.
  if (field.type === FormFieldType.renderer) return field.handler?.(request.data, null, form);
  const common = commonProperties(form, request);
  const own = ownProperties(field, {
    canCreate: Boolean(field.allowCreate) && request.state.visible && !request.state.disabled && !request.readonly,
    extraData: getExtraData(field, request.data, isHistory ? request.data : form.currentData, form.session),
    useGallery: form.useGallery,
    isMission: form.isMission,
    // Cards of boards, rows of datasets and registrations are records, too, but their fields were designed as questions.
    isQuestion: !form.isOfRecord || Boolean(field.category),
    isLivePreview: form.isLivePreview,
    isShown,
  });
  // Own properties win over common ones of the same name. For a repeatable field the list itself
  // gets the common ones, and the own ones reach only the inputs inside it, through `columns`.
  const properties = field.repeatable ? { ...common, ...repeated(field, { ...common, ...own }) } : { ...common, ...own };
  // Earlier answers get no name, so that they are not taken for the present answer.
  const attributes: Record<string, string> = isHistory ? {} : { 'attr-name': `f-${field.name}` };
  // Attributes are set only when the element is created, so a later change of style or class has
  // no effect while the tag stays the same.
  if (field.style) attributes['style'] = field.style;
  if (request.cssClass) attributes['class'] = request.cssClass;
  // The callback runs once for each created element, after its properties are set but before it is
  // in the document.
  return inputElement(tag, properties, attributes, (input) => form.addInput(field, input));
}

function commonProperties(
  form: ZuxFormDynamic,
  { field, data, state, readonly, inputIndex, isHistory }: InputRequest,
): Properties {
  const { required, disabled } = state;
  // `clearable` is on unless the field is disabled or says false; undefined counts as yes. Tab
  // indexes go in steps of ten, so the field with index 2 gets 20. Optional names are left out,
  // but one that was given at the last drawing and is now missing is set to undefined by
  // `inputElement`.
  return {
    value: getFieldValue(field, data, form.suffix),
    readonly,
    required,
    disabled,
    clearable: !disabled && field.clearable !== false,
    name: isHistory ? undefined : field.name,
    validators: validatorsOf(field, required),
    ...(field.externalValidators && { externalValidators: field.externalValidators }),
    isHistory: Boolean(isHistory) || form.forceHistory,
    isPdf: form.isPdf,
    isLesson: form.isLesson,
    isPreview: form.isLessonPreview,
    extraClass: field.extraClass,
    autofocus: Boolean(field.autofocus),
    invalidMessage: field.invalidMessage,
    size: field.fieldSize ?? form.inputSize,
    color: form.formInputcolor,
    showHelpBeneathTitle: Boolean(field.showHelpBeneathTitle),
    animated: form.animated && !animationsDisabled(),
    ...(form.isWeb && { inputTabIndex: 10 * inputIndex }),
    ...(field.placeholder && { placeholder: field.placeholder }),
    ...(form.preventTagLoading && { preventTagLoading: true }),
  };
}

/**
 * Describes a list with a single column whose cells are the field's normal input. The array is new
 * with each call, so the list receives `columns` anew at every drawing of the row.
 */
const repeated = (field: FormQuestion, inputComponentProps: Properties): Properties => ({
  isSimpleArray: true,
  columns: [{ required: field.required, inputComponentTag: elementOf(field).tag, inputComponentProps }],
});

function renderTasks(form: ZuxFormDynamic, { field, readonly, isHistory }: InputRequest): TemplateResult | typeof nothing {
  if (!field.allowTask || form.isOfRecord || field.type === FormFieldType.task || isHistory) return nothing;
  // Tasks are read from the current answers, not from the request's data. For "floor" the path is
  // "floor.tasks", while the element is named "floor_tasks".
  const value = getAtPath(form.currentData, `${field.name}.tasks`);
  const tag = drawableTag('zux-form-task');
  // In a form that is forced to be read-only, an empty task list is left out, as nothing could be
  // added to it.
  if (!tag || (form.forceReadonly && isEmptyValue(value))) return nothing;
  const properties = { type: field.type, value, name: `${field.name}_tasks`, isPdf: form.isPdf, readonly };
  return html`
    ${inputElement(tag, properties, { class: 'tasks-container' }, (list) => form.addTasks(field, list))}
  `;
}

/** An icon that shows a text with its placeholders, such as "%STORE%", replaced. */
function renderTranslation(form: ZuxFormDynamic, { field, data }: InputRequest): TemplateResult | typeof nothing {
  if (!form.isWeb || form.isPdf || isMediaField(field) || (isChoiceField(field) && !form.isFormCreatorBlock)) return nothing;
  const value = getFieldValue(field, data, form.suffix);
  // Needs word characters directly between two percent signs: "Hello %STORE%" gets the icon, "50%
  // off" does not.
  if (typeof value !== 'string' || !/%\w+%/.test(value)) return nothing;
  // Not awaited: the icon is drawn at once, and the tooltip around it starts to work when its code
  // has arrived.
  void loadElement('zux-tooltip');
  return html`
    <zux-tooltip
      class="field-translation"
      placement="bottom"
      hoverable
      clickable
      .content=${escapeMarkup(translateStoredText(value))}
    >
      <zux-icon name="translate" size="small" tabindex="0" role="img" aria-label=${translateStoredText(value)}></zux-icon>
    </zux-tooltip>
  `;
}

/**
 * Needs both the flag and a text. The same flag is also passed to the input by `commonProperties`.
 */
const renderHelp = ({ showHelpBeneathTitle, help }: FormQuestion) =>
  showHelpBeneathTitle && help
    ? html`
        <div class="help-below-title">${userMarkup(translateStoredText(translateKey(help)))}</div>
      `
    : nothing;
