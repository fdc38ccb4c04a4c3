/** Draws cells for which a plain text is not enough. */
import { type TemplateResult, html, nothing } from 'lit';
import '@design-system/foundation/components/zux-icon';
import { getDemandColor } from '@design-system/cards/tags/batch-tags';
import { dueTag } from '@design-system/cards/tags/due-tag';
import { colorOfValue } from '@design-system/foundation/fields/choices';
import { isBooleanField, isMediaField } from '@helpers/conditions/field-kinds';
import { FormFieldType } from '@helpers/field-types';
import { type DateInput, isDateValue } from '@helpers/dates';
import { imageUrlOptions } from '@helpers/media-url';
import { compactList } from '@helpers/objects';
import { storeNameOf } from '@helpers/sales-labels';
import { translateStoredText, userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { colorValue, readableOn } from '@design-system/foundation/theme/color-value';
import { renderTag } from '@design-system/widgets/render-tag';
import '@design-system/widgets/zux-avatar';
import '@design-system/widgets/zux-tag';
import type { ColumnDefinition, FormField } from '@models/form-field';
import type { GridItem } from '../state/grid-types';
import { actionsCell, buttonCell, entityCell, gridCell, missionResultsCell } from './cell-elements';
import {
  type Cell,
  boardColumnOf,
  changeOf,
  documentsOf,
  campaignStateOf,
  getGridCellRenderer,
  missionStateOf,
  validationOf,
  workflowStepOf,
} from './cell-renderers';
import type { TableColumn } from './columns';

/** If this returns undefined, the cell shows the plain text. */
type Draw = (cell: Cell, text: string) => unknown;

/**
 * The keys are the titles that `missionStateOf`, `validationOf` and `campaignStateOf` return, not
 * translated texts. A title without an entry, such as DRAFT, gives undefined, and `tag` then uses
 * its default "stable".
 */
const STATE_COLOURS: Record<string, string | undefined> = {
  FINISHED: 'dark',
  BOOKED: 'info',
  SCHEDULED: 'energized',
  PAUSEDMISSION: 'stable',
  AVAILABLE: 'accent',
  VALIDATED: 'success',
  REJECTED: 'danger',
  TOBEVALIDATED: 'royal',
  ACTIVE: 'success',
  PAUSEDCAMPAIGN: 'dark',
};
const PICTURE = { width: 64, height: 64 };

/**
 * Passing undefined as the colour also selects "stable", because default parameters apply to it.
 * The renderer for boards relies on this to hand over only a custom colour.
 */
const tag = (text: string, color = 'stable', customColor?: string) =>
  renderTag({
    innerHTML: html`
      ${text}
    `,
    color,
    customColor,
  });

const person = (user: GridItem): TemplateResult => html`
  <zux-avatar class="inline" size="small" aria-hidden="true" .user=${user}></zux-avatar>
  <span class="title">${userDisplayName(user)}</span>
`;

/**
 * Entries without an `_id`, such as plain names, can't be drawn with an avatar. If no others
 * remain, undefined makes the cell show its text, which can still name a former person.
 */
const people: Draw = ({ value }) => {
  const users = compactList([value].flat()).filter((user) => user?._id);
  return users.length ? users.map(person) : undefined;
};

/**
 * A list may mix objects with a `tag` and bare values. An empty list counts as drawn and leaves
 * the cell empty, whereas a value that is no list falls back to the text.
 */
const tags: Draw = ({ value }) =>
  Array.isArray(value) ? value.map((entry) => tag(translateStoredText(String(entry?.tag ?? entry)))) : undefined;

const YES_OR_NO: Record<string, [icon: string, color: string] | undefined> = {
  true: ['check', 'app-color'],
  false: ['minus', 'stable'],
};

/** A question with yes or no may also have no answer yet. */
const check: Draw = ({ value }, text) => {
  // `String` turns booleans into the keys of the table, so the text "true" works like true.
  // Everything else, undefined included, finds no entry and gets the circle of an open question.
  const [icon, color] = YES_OR_NO[String(value)] ?? ['circle', 'stable'];
  return html`
    <zux-icon name=${icon} size="small" color=${color} role="img" aria-label=${text || translateKey('NOTANSWERED')}></zux-icon>
  `;
};

/**
 * A press on a picture is reported to the page. If the page shows the picture, it cancels the press, which would otherwise
 * open the row.
 */
const pictures: Draw = ({ value, record, field }) =>
  compactList([value].flat()).map((picture, index) => {
    const address = String(picture?._downloadURL ?? picture);
    const press = (event: Event): void => {
      const detail = { data: record, colDef: { fieldDefinition: field }, index };
      // `bubbles` and `composed` let the event leave the shadow roots around the table, and
      // `cancelable` is needed for the page's answer to come back.
      const told = new CustomEvent('photoSelect', { detail, bubbles: true, composed: true, cancelable: true });
      // `dispatchEvent` returns false once a listener has called `preventDefault`. The original
      // click is then stopped here, before it reaches the row.
      if (!event.target?.dispatchEvent(told)) event.stopPropagation();
    };
    return html`
      <img class="picture" src=${imageUrlOptions(address, PICTURE)} alt="" loading="lazy" @click=${press} />
    `;
  });

const withIcon: Draw = ({ params: { icon, color } }, text) =>
  icon && text
    ? html`
        <zux-icon name=${icon} size="small" color=${color ?? nothing}></zux-icon>
        ${text}
      `
    : undefined;

/** The value is the name of the icon. */
const icon: Draw = ({ value }) =>
  value
    ? html`
        <zux-icon name=${value} size="small"></zux-icon>
      `
    : undefined;

/**
 * Asks in the same order as `missionStatus`, which wrote the text: first the mission's own status,
 * then the step of its workflow. Keep both in step, or a tag could carry the words of one and the
 * colour of the other.
 */
const missionState: Draw = (cell, text) => {
  const state = missionStateOf(cell);
  if (state) return tag(text, STATE_COLOURS[state]);
  const step = workflowStepOf(cell.record);
  return step && renderTag(step);
};

/**
 * Rounded and capped at five: 3.6 gives four stars and 8 gives five. The label keeps the exact
 * value.
 */
const stars: Draw = ({ value }) =>
  typeof value === 'number' && value > 0
    ? html`
        <span aria-label=${value}>${'★'.repeat(Math.min(Math.round(value), 5))}</span>
      `
    : undefined;

/** Only dates that are past or near are marked; all others are shown as plain dates. */
const dueDate: Draw = ({ value, record }) => {
  // Finished or archived work can't be late any more, so its date stays plain.
  if (!isDateValue(value) || ['finished', 'archived'].includes(record?.status)) return undefined;
  const due = dueTag(value as DateInput);
  return due.due === 'later' ? undefined : renderTag(due);
};

/** One line for each value, as many as fit into the row; a tooltip shows all. */
const lines: Draw = (_, text) =>
  text.includes('\n')
    ? html`
        <span class="lines" title=${text}>${text}</span>
      `
    : undefined;

/**
 * Keyed by the renderer's name in the column definition, like `TEXTS` in `cell-renderers.ts`. A
 * name may be missing here: `cellContent` then goes on to the due date or the type of the field.
 */
const DRAWN: Record<string, Draw | undefined> = {
  entityRenderer: entityCell,
  gridRenderer: gridCell,
  missionResultsRenderer: missionResultsCell,
  actionsRenderer: actionsCell,
  buttonRenderer: buttonCell,
  aclRoleRenderer: lines,
  groupRenderer: lines,
  checklistRenderer: lines,
  // The row itself is the person here; the value of the cell is not used.
  personRenderer: ({ record }) => person(record),
  userRenderer: people,
  usersRenderer: people,
  tagsRenderer: tags,
  booleanRenderer: check,
  multiphotoRenderer: pictures,
  imageRenderer: pictures,
  photoRenderer: pictures,
  videoRenderer: pictures,
  iconRenderer: icon,
  numberRenderer: withIcon,
  percentageRenderer: withIcon,
  starratingRenderer: stars,
  missionStatusRenderer: missionState,
  campaignStateRenderer: (cell, text) => tag(text, STATE_COLOURS[campaignStateOf(cell)]),
  missionValidationRenderer: (cell, text) => (text ? tag(text, STATE_COLOURS[validationOf(cell) ?? '']) : undefined),
  // The colour comes from the column of the board in which the mission stands, so it is passed as
  // a custom colour.
  boardRenderer: (cell, text) => (text ? tag(text, undefined, boardColumnOf(cell)?.color) : undefined),
  courseStatusRenderer: ({ value }, text) =>
    text ? tag(text, (value?.tag ?? value) === 'completed' ? 'success' : 'info') : undefined,
  // A change of 0 returns undefined, which leaves the text without green or red. That covers equal
  // values as well as rows that have nothing to be compared with.
  deltaRenderer: (cell, text) => {
    const change = changeOf(cell);
    return change
      ? html`
          <span class=${change > 0 ? 'success' : 'danger'}>${text}</span>
        `
      : undefined;
  },
  // For an address that does not begin with http or https, `nothing` removes the `href`, so the
  // name is shown but leads nowhere.
  documentRenderer: (cell) =>
    documentsOf(cell).map(
      ({ _downloadURL, _filename }) => html`
        <a href=${/^https?:/.test(_downloadURL) ? _downloadURL : nothing} target="_blank" rel="noopener">
          ${_filename ?? translateKey('DOCUMENT')}
        </a>
      `,
    ),
  // Written as plain markup, since an element in each row would take longer than everything else.
  salesAIQuantityRenderer: ({ value }, text) =>
    text
      ? html`
          <span class="state" style="--color:${colorValue(getDemandColor(value)) ?? 'var(--stable)'}">${text}</span>
        `
      : undefined,
  salesAIRuleRenderer: ({ value, record }) => [
    record?.picture ? pictures({ value: record.picture } as Cell, '') : nothing,
    html`
      <span class="both">
        <span class="title">${value}</span>
        <small>${storeNameOf(record?.underperforming_store)}</small>
      </span>
    `,
  ],
  // Only the name comes from the text. The picture and the type of the store are read from the
  // record, whichever field the column shows.
  storeRenderer: ({ record }, text) => [
    pictures({ value: record?.imageData } as Cell, ''),
    html`
      <span class="both">
        <span class="title">${text}</span>
        <small>${translateStoredText(record?.type?.name ?? '')}</small>
      </span>
    `,
  ],
  courseRenderer: ({ record }, text) => [pictures({ value: record?.courseImage } as Cell, ''), text],
};

/** The address of a recording says nothing to people, so its kind stands for it. */
const recording: Draw = ({ field }, address) =>
  /^https?:/.test(address)
    ? html`
        <a href=${address} target="_blank" rel="noopener">
          ${translateKey(field.type === FormFieldType.video ? 'VIDEO' : 'AUDIO')}
        </a>
      `
    : undefined;

/**
 * Used only if the column names no renderer that draws and is not marked as due. Types that
 * `isBooleanField` or `isMediaField` accept are taken before this table is asked.
 */
const OF_FIELDS: Partial<Record<string, Draw>> = {
  [FormFieldType.video]: recording,
  [FormFieldType.audio]: recording,
  [FormFieldType.tags]: tags,
  [FormFieldType.user]: people,
};

/**
 * Works out the value and the plain text first, then looks for a function that can draw more. If
 * there is none, or it returns undefined, the text is shown in the colour set for the answer. Each
 * renderer can thus decline a value it can't draw.
 */
export function cellContent(column: TableColumn, record: GridItem, siblings?: readonly GridItem[]): unknown {
  const { field } = column;
  const { cellRenderer = '', cellRendererParams: params = {} } = field.columnDefinition ?? {};
  const cell = { value: column.valueOf(record), record, field, params, siblings };
  const text = column.textOf(record, siblings);
  const ofField = isBooleanField(field) ? check : isMediaField(field) ? pictures : OF_FIELDS[field.type ?? ''];
  // The named renderer wins, then the due date, then the type of the field. A column with
  // `dateRenderer` and `isDue` reaches `dueDate`, because that name has a text but no entry in
  // `DRAWN`.
  const draw = DRAWN[cellRenderer] ?? (params.isDue ? dueDate : ofField);
  // `??` and not `||`: an empty list is a finished drawing and must not be replaced by the text.
  return draw?.(cell, text) ?? inItsColour(field.valuesColor, cell.value, text);
}

/** Draws a value outside a table in the same way as its column would. */
export function drawValue(value: unknown, columnDefinition: ColumnDefinition): unknown {
  const { cellRenderer = '', cellRendererParams: params = {} } = columnDefinition;
  // There is no row here, so the record is empty and siblings are missing. Renderers that read the
  // record find nothing in it, and `deltaRenderer` sees no change.
  const cell: Cell = { value, record: {}, field: { name: '', columnDefinition } as FormField, params };
  const text = getGridCellRenderer(cellRenderer)(cell);
  // Unlike in `cellContent`, neither the type of the field nor `valuesColor` is considered;
  // without an entry in `DRAWN` the text is the result.
  return DRAWN[cellRenderer]?.(cell, text) ?? text;
}

/** "Late: 50", in a colour that says how good the percentage is. */
export function thresholdTagHtml(key: unknown, value: unknown, suffix = '', hideKey = false): TemplateResult {
  // Only strings are keys of texts. A number, such as a year used as a key, is written as it is.
  const label = typeof key === 'string' ? translateKey(key.toUpperCase()) : String(key);
  return countTagHtml(hideKey ? '' : `${label}:`, value, suffix);
}

/** The same for a text that is translated already. */
export function countTagHtml(label: string, value: unknown, suffix = ''): TemplateResult {
  // Without a number there is nothing to rate: the tag ends in a question mark and is dark.
  if (typeof value !== 'number') return tag(`${label}?`, 'dark');
  // The limits belong to the better colour: 32 is "danger", 33 to 74 are "energized", and 75 is
  // "success".
  return tag(`${label}${value}${suffix}`, value < 33 ? 'danger' : value < 75 ? 'energized' : 'success');
}

/** The answer, in the colour that its form may have set for it. */
function inItsColour(colours: unknown, value: unknown, text: string): unknown {
  // An empty text gets no colour, as it would leave an empty coloured patch in the cell.
  const color = text && Array.isArray(colours) ? colorOfValue(colours, value) : undefined;
  return color
    ? html`
        <span class="coloured" style="background:${color};color:${readableOn(color)}">${text}</span>
      `
    : text;
}
