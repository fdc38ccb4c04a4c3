import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { iconPicker } from './shared/pickers';
import { part, query } from './shared/relations';

const { text, color, renderer } = FormFieldType;

/** Draws the badge as learners see it. */
export function badgePreview({ icon, color: customColor, title }: Partial<Badge>): HTMLElement {
  const preview = document.createElement('div');
  const tag = Object.assign(document.createElement('zux-tag'), {
    size: 'extra-large',
    icon: icon?.replace(/^zu-/, ''),
    customColor,
  });
  preview.append(tag, ` ${title ?? ''}`);
  return preview;
}

/** An award for lessons that somebody has passed. */
@Model({ className: 'Badge', collectionName: 'badges', icon: 'badge', ...query(part('_tenant', ['_id'])) })
export class Badge extends Entity {
  @Searchable()
  @Field({ type: text, required: true, maxCharacters: 30 })
  title?: string;

  @Field({ type: text, maxCharacters: 100 })
  description?: string;

  @Field({ ...iconPicker, required: true, columnDefinition: { hide: true, width: 200 } })
  icon?: string;

  @Field({ type: color, required: true })
  color?: string;

  @Field({ type: renderer, handler: badgePreview })
  renderer?: never;
}
