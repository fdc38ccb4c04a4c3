/** Listens to the inputs of a form, writes their answers, and sends the form's own events after it has been drawn. */
import { closestElement } from '@helpers/dom';
import { isIOSDevice, isNativeShell } from '@helpers/device';
import { FormFieldType } from '@helpers/field-types';
import { sendHostRequest } from '@helpers/host-bridge';
import { getAtPath } from '@helpers/objects';
import { followAnswer } from '../rules/computed-fields';
import type { FieldChangedEvent, FormQuestion } from './form-options';
import { type PhotoResult, isPhotoField, storeExtraData } from './photo-answers';
import type { ZuxFormDynamic } from './zux-form-dynamic';

export type FormInput = HTMLElement & {
  value?: unknown;
  readonly?: boolean;
  /** The input reports values that the user has not entered. They do not count as changes when the form is left. */
  answersItself?: boolean;
  /** Set while files are being uploaded. */
  uploading?: Promise<void>;
  /** Photos are being recognised. Results that arrive after the form was sent are lost. */
  isRecognising?: boolean;
  setFocus?(): Promise<void>;
  finishInput?(): Promise<void>;
  applyImageRecognitionResults?(results: unknown, priceResults: unknown): void;
};

/** Events of forms and sliders within a field. They must not be taken for events of this form. */
const OF_INNER_FORMS = [
  'dataChanged',
  'fieldChanged',
  'formValidityChanged',
  'progressChanged',
  'formHasLoaded',
  'slideChanged',
  'slideAnswered',
  'timeFinished',
  'save',
  'ionSlideTransitionEnd',
  // The list of tasks below a field handles this event itself.
  'taskClicked',
];
/** Pixels for the list of options that opens below the last field of a small form. */
const LIST_ROOM = 260;
const LISTS: unknown[] = [FormFieldType.autocomplete, FormFieldType.dataset];

/** Ends the rounds when answers that are looked up depend on each other. */
const MOST_ROUNDS = 5;

type Listener = (field: FormQuestion, event: CustomEvent, input: FormInput) => unknown;

export class FormChanges {
  /** The field to which an input or its frame belongs; `taskLists` has the same for lists of tasks. */
  private readonly fields = new WeakMap<EventTarget, FormQuestion>();
  private readonly taskLists = new WeakMap<EventTarget, FormQuestion>();
  private toldValidity?: boolean;
  private toldProgress?: number;

  private readonly listeners: Record<string, Listener> = {
    inputChanged: (field, { detail }, input) => this.onFieldChanged(field, detail, !input.answersItself),
    validityChanged: (field, { detail }, input) =>
      this.onValidityChanged(field, (detail as boolean | null | undefined) ?? null, input),
    contentMissing: (field, { detail }) => this.onContentMissing(field, detail !== false),
    extraDataChanged: (field, { detail }) => this.onExtraData(field, detail),
    inputFocused: (field, _, input) => this.onFocused(field, input),
    inputBlurred: (field) => this.form.wrong.leave(field),
    enterPressed: (field, event, input) => this.onEnterPressed(field, event, input),
    mentionsChanged: (field, { detail }) => this.onMentions(field, detail.mentions),
    linkPreviewChanged: (field, { detail }) => this.onLinkPreviews(field, detail.linkPreviews),
    commented: (field, { detail }) => this.onCommented(field, detail),
    removed: (field) => this.form.emit('fieldRemoved', field),
    // Within a list, each column may ask for records of another collection, so its details win.
    fetchData: (field, { detail }) => this.ask('field-fetch-data', { field, ...detail }),
    fetchCustomData: (field, { detail }) => this.ask('field-fetch-custom-data', { ...detail, field }),
    imageRecognition: (field, { detail }) => this.form.emit('imageRecognition', { field, value: detail }),
    ...Object.fromEntries(OF_INNER_FORMS.map((name) => [name, () => undefined])),
  };

  constructor(private readonly form: ZuxFormDynamic) {}

  listen(root: EventTarget): void {
    for (const name of Object.keys(this.listeners)) root.addEventListener(name, this);
  }

  belongs(element: EventTarget, field: FormQuestion): void {
    this.fields.set(element, field);
  }

  listsTasksOf(list: EventTarget, field: FormQuestion): void {
    this.taskLists.set(list, field);
  }

  handleEvent(event: Event): void {
    const { target, type } = event;
    const input = target as FormInput;
    const framed =
      input.localName === 'zux-form-input-container' ? (input as FormInput & { field?: FormQuestion }).field : undefined;
    const field = this.current(this.fields.get(input) ?? framed);
    const tasksOf = this.taskLists.get(input);
    if (!field && !tasksOf) return;
    event.stopPropagation();
    if (field) this.listeners[type]?.(field, event as CustomEvent, input);
    else if (tasksOf) this.onTasks(tasksOf, event as CustomEvent);
  }

  /**
   * The present object of a question. The form may have got new objects since the input was drawn, for example while an
   * author changes them.
   */
  private current(field?: FormQuestion): FormQuestion | undefined {
    const { answers } = this.form;
    return field && !answers.questions.includes(field) ? (answers.find(field.name) ?? field) : field;
  }

  /** Writes an answer, whether the user has entered it or not. */
  onFieldChanged(field: FormQuestion, value: unknown, isByUser = true): Promise<void> {
    const { answers, slides } = this.form;
    const { data } = answers;
    const before = answers.valueOf(field);
    answers.write(field, value, undefined, isByUser);
    if (field.onChange) answers.watch(() => field.onChange?.(value, data, field, slides, this.form, before));
    if (field.allowTime && !this.form.isLivePreview) answers.write(field, new Date(), '.time', isByUser);
    this.forgetOptions(field);
    return this.settle(field);
  }

  /** What other pickers offer may depend on the changed answer. They ask again when they are opened. */
  private forgetOptions({ name }: FormQuestion): void {
    for (const { el } of this.form.inputElements as { el: FormInput & { isLocal?: boolean } }[]) {
      const field = this.fields.get(el);
      const isNarrowed = field?.name !== name && Boolean(field?.filters ?? field?.datasetFilters);
      if (isNarrowed && el.localName === 'zux-form-autocomplete' && !el.isLocal) Object.assign(el, { values: [] });
    }
  }

  /** Asks the application for what an input needs; the form gets the answer. */
  private ask(type: string, request: object): void {
    void sendHostRequest({ type, params: { ...request, form: this.form } });
  }

  /** In missions, the people who are mentioned in a text are stored beside it. The event for the text itself follows. */
  private onMentions(field: FormQuestion, mentions: unknown): void {
    if (this.form.suffix) this.form.answers.write(field, mentions, '.mentions', false);
  }

  /** In records, previews of linked pages are stored beside the text, so that readers need not load them. */
  private onLinkPreviews(field: FormQuestion, linkPreviews: unknown): void {
    if (!this.form.suffix && field.allowLinkPreview) this.form.answers.write({ name: 'linkPreviews' }, linkPreviews, '', false);
  }

  private onCommented(field: FormQuestion, text: unknown): void {
    this.form.answers.write(field, text, '.comments');
    void this.settle();
  }

  private onTasks(field: FormQuestion, { type, detail }: CustomEvent): void {
    if (type === 'fetchCustomData') {
      this.ask('field-fetch-custom-data', { field: { type: FormFieldType.task, name: `${field.name}_tasks` } });
    }
    if (type !== 'inputChanged') return;
    this.form.answers.write(field, detail, '.tasks');
    void this.settle();
  }

  /** Stores the positions, drawings and tags of photos. Figures that were recognised on photos are written into their own fields. */
  private onExtraData(field: FormQuestion, detail: unknown): void {
    const { answers, suffix } = this.form;
    if (Array.isArray(detail)) {
      for (const { key, value } of detail as { key: string; value: unknown }[]) {
        const other = answers.find(key) ?? answers.questions.find((each) => each.recognisedFigure === key) ?? { name: key };
        answers.write(other, value);
        answers.forget(other);
      }
    } else if (detail) {
      storeExtraData(field, detail as Record<string, unknown>, answers.data, suffix, true);
      answers.isDirty = true;
    }
    void this.settle();
  }

  /** Writes an answer from outside, as if its input had reported it. Without a value only the field's settings have changed. */
  async force(field: FormQuestion, given: unknown[]): Promise<void> {
    const { answers, suffix } = this.form;
    const input = this.form.getFieldByCode(field.name);
    let [value] = given;
    if (!given.length) {
      answers.touch(field);
      return this.settle();
    }
    if (isPhotoField(field) && isPhotoResult(value)) {
      const { extraData, imageRecognitionResults: results, priceRecognitionResults: prices } = value;
      // The input reports the results itself, as rows to read and as answers to other questions.
      const isTold = !!results && !!input?.applyImageRecognitionResults;
      const found = {
        ...extraData,
        ...(results !== undefined && !isTold && { imageRecognitionResults: withoutPictures(results) }),
        ...(prices !== undefined && !isTold && { priceRecognitionResults: prices }),
      };
      storeExtraData(field, found, answers.data, suffix);
      if (isTold) input.applyImageRecognitionResults?.(results, prices);
      // Without a new value, the photos stay as they are.
      value = 'value' in value ? value.value : answers.valueOf(field);
    }
    answers.forget(field);
    if (input) input.value = value;
    return this.onFieldChanged(field, value);
  }

  private async onContentMissing(field: FormQuestion, isMissing: boolean): Promise<void> {
    // Some inputs report this while the form is being drawn.
    await this.form.updateComplete;
    if (this.form.answers.excuse(field, isMissing)) await this.settle(undefined, false);
  }

  private onValidityChanged(field: FormQuestion, validity: boolean | null, input: FormInput): void {
    const before = this.form.answers.stateOf(field)?.validity;
    if (validity === null && before === true) return;
    const isNews = this.form.answers.report(field, validity);
    this.form.wrong.judge(field, validity === true, input.matches(':focus-within') && Boolean(input.value));
    if (isNews) void this.settle(undefined, false);
  }

  /** Applies the rules and draws the form once, and then sends the events. */
  async settle(field?: FormQuestion, isAnswer = true, round = 0): Promise<void> {
    const { answers } = this.form;
    const lookups = isAnswer ? answers.applyChange() : answers.judge();
    this.form.requestUpdate();
    await this.form.updateComplete;
    if (field) this.form.emit('fieldChanged', this.describe(field));
    if (isAnswer) this.form.emit('dataChanged', answers.data);
    this.tellState();
    // An answer that was looked up elsewhere has arrived meanwhile, and others may depend on it.
    if ((await lookups) && round < MOST_ROUNDS) await this.settle(undefined, true, round + 1);
  }

  tellState(): void {
    const { validity, progress } = this.form.answers.state;
    if (validity !== this.toldValidity) this.form.emit('formValidityChanged', (this.toldValidity = validity));
    if (progress !== this.toldProgress) this.form.emit('progressChanged', { value: (this.toldProgress = progress) });
  }

  private describe(field: FormQuestion): FieldChangedEvent {
    const { answers } = this.form;
    const { name, opValues } = answers.data;
    const operator =
      field.type === FormFieldType.filterautocomplete ? { operator: getAtPath(answers.data, `${field.name}operator`) } : {};
    return { field, value: answers.valueOf(field), name, opValues, ...operator };
  }

  private onFocused(field: FormQuestion, input: FormInput): void {
    const { form } = this;
    form.focusedField = input;
    followAnswer(form.answers.data);
    if (isNativeShell() && isIOSDevice()) {
      const header = closestElement(form, 'zux-ion-content')?.parentElement?.querySelector('zux-header');
      header?.classList.add('device-min-height');
    }
    const isLast = form.slides?.[0]?.items.at(-1) === field;
    if (LISTS.includes(field.type) && form.isWeb && form.isInline && !form.isInlineRow && isLast)
      form.scrolling.setSpacer(LIST_ROOM);
  }

  private onEnterPressed(field: FormQuestion, event: Event, input: FormInput): void {
    if (input.localName !== 'zux-form-input') return;
    if (field.enterPressed) {
      field.enterPressed(this.form.currentData, this.form);
      return;
    }
    if (!this.form.formExtraOptions?.combinedForms) return;
    event.stopPropagation();
    if (closestElement(input, '.field-placeholder')?.classList.contains('last')) return;
    const inputs = this.form.inputElements;
    void inputs[inputs.findIndex(({ el }) => el === input) + 1]?.el.setFocus?.();
  }
}

/** The results without the pictures, which are stored with the photos. */
function withoutPictures(results: unknown): unknown {
  if (Array.isArray(results) || !results) return results;
  const { markup_image: _markup, original_image: _original, ...values } = results as Record<string, unknown>;
  return values;
}

const PHOTO_RESULT = ['value', 'extraData', 'imageRecognitionResults', 'priceRecognitionResults'];
const isPhotoResult = (value: unknown): value is PhotoResult =>
  Object.prototype.toString.call(value) === '[object Object]' &&
  PHOTO_RESULT.some((member) => Object.hasOwn(value as object, member));
