import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import type { ModelClass } from '../model-metadata';
import { ModelRegistry } from '../model-registry';

/** The colours of the design system that a tenant or one of its apps may replace. */
// prettier-ignore
const COLORS = [
  'app', 'success', 'danger', 'dark', 'warning', 'stable', 'energized', 'accent', 'light', 'dangerLight', 'info', 'textColor',
  'royal', 'lightOrange',
];

/** Gives a model the fields of an own look: a colour each, and the font. */
export function Branded(className: string, options: { tab: string }) {
  return (_target: ModelClass): void => {
    const condition = 'customizeUI == 1';
    const add = (name: string, type: FormFieldType) =>
      ModelRegistry.addFormField(className, {
        name,
        filterName: name,
        title: name.toUpperCase(),
        type,
        condition,
        deleteOnHidden: false,
        filterable: false,
        ...options,
      });
    for (const color of COLORS) add(`${color}Color`, FormFieldType.color);
    add('fontFamily', FormFieldType.text);
    add('fontFamilyCDN', FormFieldType.url);
  };
}
