import { FormFieldType } from '@helpers/field-types';
import { describeModel } from '../decorators';
import type { ModelClass } from '../model-metadata';
import { ModelRegistry } from '../model-registry';

/** The colours of the design system that a company, or one of its apps, can replace. */
// prettier-ignore
const COLORS = [
  'app', 'success', 'danger', 'dark', 'warning', 'stable', 'energized', 'accent', 'light', 'dangerLight', 'info', 'textColor',
  'royal', 'lightOrange',
];

/** Adds fields to a model for a look of its own: one for each colour, and one for the font. */
export function Branded(options: { tab: string }) {
  return (target: ModelClass): void => {
    const condition = 'customizeUI == 1';
    const add = (name: string, type: FormFieldType) =>
      describeModel(target, (className) =>
        ModelRegistry.addFormField(className, {
          name,
          filterName: name,
          title: name.toUpperCase(),
          type,
          condition,
          deleteOnHidden: false,
          filterable: false,
          ...options,
        }),
      );
    for (const color of COLORS) add(`${color}Color`, FormFieldType.color);
    add('fontFamily', FormFieldType.text);
    add('fontFamilyCDN', FormFieldType.url);
  };
}
