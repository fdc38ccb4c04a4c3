/** What cells draw where a text alone says less. */
import { type TemplateResult, html } from 'lit';
import { getMissionStatusTags, getMissionValidationTag } from '@design-system/cards/tags/mission-tags';
import '@design-system/foundation/components/zux-icon';
import { userDisplayName } from '@design-system/foundation/helpers/text';
import { isBooleanField } from '@design-system/foundation/helpers/conditions/field-kinds';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { renderTag } from '@design-system/widgets/render-tag';
import '@design-system/widgets/zux-avatar';
import '@design-system/widgets/zux-tag';
import type { GridItem } from '../state/grid-types';
import type { TableColumn } from './columns';

type Draw = (record: GridItem, value: GridItem, text: string) => unknown;

const RENDERERS: Record<string, Draw | undefined> = {
  missionStatusRenderer: (record) => {
    // The other tags of a row have columns of their own.
    const tags = getMissionStatusTags({ ...record, priority: 0, vip: false }).filter(({ isDate }) => !isDate);
    return tags.slice(0, 1).map((tag) => renderTag(tag));
  },
  missionValidationRenderer: (record, _, text) => (record.status === 'finished' ? renderTag(getMissionValidationTag(record)) : text),
  userRenderer: (_, user, text) => (user?._id ? person(user) : text),
};

const person = (user: GridItem): TemplateResult => html`
  <zux-avatar class="inline" size="small" .user=${user}></zux-avatar>
  ${userDisplayName(user)}
`;

const tags: Draw = (_, values: unknown[], text) =>
  Array.isArray(values)
    ? values.map(
        (value) => html`
          <zux-tag size="small" color="stable">${typeof value === 'string' ? value : text}</zux-tag>
        `,
      )
    : text;

const check: Draw = (_, isOn, text) =>
  isOn === true
    ? html`
        <zux-icon name="check" size="small" color="app-color" role="img" aria-label=${text}></zux-icon>
      `
    : '';

export function cellContent(column: TableColumn, record: GridItem): unknown {
  const { field } = column;
  const text = column.textOf(record);
  const draw =
    RENDERERS[field.columnDefinition?.cellRenderer ?? ''] ??
    (isBooleanField(field) ? check : field.type === FormFieldType.tags ? tags : field.type === FormFieldType.user ? RENDERERS['userRenderer'] : undefined);
  const value = column.valueOf(record) as GridItem;
  return draw && value !== undefined && value !== null ? draw(record, value, text) : text;
}
