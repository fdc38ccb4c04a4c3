/*
 * Declares a message template: a required title, the language of its audience and the required
 * HTML content.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { audienceLanguagePicker } from './shared/pickers';
import { query } from './shared/relations';

/** A template for messages. */
@Model({ className: 'HtmlTemplate', collectionName: 'htmltemplates', icon: 'email', ...query() })
export class HtmlTemplate extends Entity {
  @Searchable()
  @Field({ type: FormFieldType.text, required: true, sortable: true, icon: 'text-predefined' })
  title?: string;

  @Field({ ...audienceLanguagePicker, filterable: true, icon: 'language' })
  language?: string;

  /**
   * `language` in these settings is the markup of the text, not the audience's language, which the
   * field above holds. The column is hidden until the user shows it.
   */
  @Field({
    type: FormFieldType.textarea,
    title: 'CONTENT',
    language: 'html',
    required: true,
    filterable: false,
    columnDefinition: { hide: true },
  })
  html?: string;
}
