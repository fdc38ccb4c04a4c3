/** The title block of a field's frame: label, description, help, the last change, and how to answer. */
import { html, nothing } from 'lit';
import { loadElement } from '../../element-registry';
import { type DateInput, formatDate } from '@helpers/dates';
import { isWebHost } from '@helpers/device';
import { FormFieldType } from '@helpers/field-types';
import { isEmptyValue } from '@helpers/objects';
import { words } from '@helpers/words';
import { translateKey, translateLabel } from '@helpers/texts';
import {
  type FramedField,
  fieldText,
  getFieldDefaultInstructions,
  hasInstructions,
  helpOf,
  isMediaField,
  isSwitchField,
  titleOf,
} from './field-titles';
import { iconButton } from './icon-button';
import { linkedMarkup, userMarkup } from './user-markup';

export interface TitledFrame extends HTMLElement {
  readonly: boolean;
  /**
   * Wins over the field's own `required` whenever it is set: `false` here hides the star even if
   * the field says `true`. Only when it is undefined does the field decide.
   */
  required?: boolean;
  invalid: boolean;
  isLesson: boolean;
  isAuthored: boolean;
  hideOptional: boolean;
  showDescriptionAndTitle: boolean;
  forceDescription: boolean;
  time?: DateInput | null;
  /**
   * Handed to lit unbound, so `this` inside it is the `host` of the render that uses these
   * templates, or the clicked block itself if that render names no host.
   */
  onHeaderClick(): void;
}

/** Classes on the frame that give the instructions of a course their colour. */
const COURSE_CLASSES = ['success', 'app-color', 'danger-light'];

/**
 * Gives the three blocks in their order on screen. The description is settled first because the
 * label depends on it: with the title "Age", the description "In years" and
 * `showDescriptionAndTitle` off, the label is dropped and the description carries the star and the
 * right side instead. With neither of the two, star, download and `right-side` slot are all left
 * out.
 */
export function renderTitles(frame: TitledFrame, field: FramedField, description: string | undefined) {
  // A readonly frame shows only the title. An "information" without a text of its own shows the description as its content.
  const isSaid = field.type === FormFieldType.information && isEmptyValue(field.value);
  // `forceDescription` lifts only the readonly rule; an "information" without a value gets no
  // description here even then.
  const shown = isSaid || (frame.readonly && !frame.forceDescription) ? '' : (description ?? '');
  const hasLabel = showsLabel(frame, field, Boolean(shown));
  return [
    hasLabel ? renderLabel(frame, field) : nothing,
    shown ? renderDescription(frame, field, shown, !hasLabel) : nothing,
    hasInstructions(field, frame.isLesson) && !frame.readonly ? renderInstructions(frame, field) : nothing,
  ];
}

/**
 * Each line can rule the label out. A name without a title is enough to have one, and a readonly
 * frame shows a hidden label after all if the field has a placeholder.
 */
function showsLabel(frame: TitledFrame, field: FramedField, hasDescription: boolean): boolean {
  const { type, title, name, hideLabel, placeholder } = field;
  if (!title && !name) return false;
  if (hasDescription && !frame.showDescriptionAndTitle) return false;
  if (hideLabel && !(frame.readonly && placeholder)) return false;
  if (type === FormFieldType.swipecards && !frame.readonly) return false;
  return type !== FormFieldType.information && !isSwitchField(field);
}

function renderLabel(frame: TitledFrame, field: FramedField) {
  const title = titleOf(field, frame.isAuthored);
  const classes = ['label'];
  if (frame.readonly) classes.push('readonly');
  if (frame.invalid) classes.push('invalid');
  if (frame.classList.contains('login-screen')) classes.push('field-heading');
  if (field.type === FormFieldType.password) classes.push('password-title');
  // The star sits in the same span as the title, with no space between them, so that it cannot
  // wrap to a line of its own.
  return html`
    <div class=${classes.join(' ')} @click=${frame.onHeaderClick}>
      <span class=${field.title ? 'field-title-name ' : ''}>${userMarkup(title)}${renderMark(frame, field)}</span>
      ${renderBeside(frame, field)}
    </div>
  `;
}

function renderDescription(frame: TitledFrame, field: FramedField, description: string, isAlone: boolean) {
  // The class of media fields is not matched by the selector `.description`, which
  // `replayAnimation` uses to find the title; it falls back to `.label` for them.
  const classes = [isMediaField(field) ? 'media-description fr-view' : 'description fr-view'];
  if (frame.invalid) classes.push('invalid');
  if (frame.showDescriptionAndTitle) classes.push('sub-description');
  return html`
    <div class=${classes.join(' ')} @click=${frame.onHeaderClick}>
      <div class="text">${linkedMarkup(fieldText(description, frame.isAuthored))}</div>
      ${isAlone ? [renderMark(frame, field), renderBeside(frame, field)] : nothing}
    </div>
  `;
}

function renderInstructions(frame: TitledFrame, field: FramedField) {
  // Only a plan takes the colour classes, and it takes each one that the frame has. The text below
  // looks at `success` for every type.
  const course = field.type === FormFieldType.plan ? COURSE_CLASSES.filter((name) => frame.classList.contains(name)) : [];
  return html`
    <span class=${['instructions', ...course].join(' ')} @click=${frame.onHeaderClick}>
      ${getFieldDefaultInstructions(field, frame.classList.contains('success'))}
    </span>
  `;
}

/** The star of a required question, right after its last word. */
function renderMark(frame: TitledFrame, field: FramedField) {
  // All questions of a lesson must be answered, so none is marked.
  const isMarked = !frame.isLesson && (frame.required ?? field.required === true) && !frame.readonly && !frame.hideOptional;
  return isMarked
    ? html`
        <span class="required" aria-hidden="true">*</span>
      `
    : nothing;
}

/** What stands to the right of the title: the question's file, and buttons or icons. */
const renderBeside = (frame: TitledFrame, field: FramedField) => [renderDownload(field), renderRightSide(frame, field)];

function renderDownload({ document }: FramedField) {
  const url = document?._downloadURL;
  if (!url) return nothing;
  // The button lies inside a block whose click calls `onHeaderClick`, so the event is stopped
  // first, before the import makes anything wait. The code for saving loads on the first click.
  const save = (event: Event): void => {
    event.stopPropagation();
    void import('../documents').then(({ saveFileToDevice }) => saveFileToDevice(url, document._filename));
  };
  return iconButton({ icon: 'download', label: translateKey('DOWNLOAD'), action: save });
}

/**
 * The span is there even without icons, because it holds the slot. `hideTooltip` silences the help
 * only, not the time of the last change.
 */
function renderRightSide(frame: TitledFrame, field: FramedField) {
  const help = field.hideTooltip ? '' : helpOf(field);
  const edited = frame.time ? `${translateLabel('LASTEDIT')} ${formatDate(frame.time, 'L LT')}` : '';
  return html`
    <span class="right-side">
      <slot name="right-side"></slot>
      ${edited ? renderTooltip(edited, 'recent', isWebHost(frame) ? 'small' : 'medium') : nothing}
      ${help ? renderTooltip(help, 'help', 'small') : nothing}
    </span>
  `;
}

function renderTooltip(content: string, icon: string, size: string) {
  // The code of tooltips loads here, as few fields have one.
  void loadElement('zux-tooltip');
  // The tag is rendered without waiting for its code; the browser upgrades it once the element is
  // defined. Clicks end here so that opening a tooltip does not count as a click on the header.
  return html`
    <zux-tooltip content=${content} placement="top-end" hoverable clickable @click=${(event: Event) => event.stopPropagation()}>
      ${iconButton({ icon, size, label: words(content) })}
    </zux-tooltip>
  `;
}
