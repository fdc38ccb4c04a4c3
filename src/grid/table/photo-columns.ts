/** Additional columns for photos in exported files: one for each picture, and one for what was recognised in it. */
import { FormFieldType } from '@helpers/field-types';
import type { FormField } from '@models/form-field';

/** The answer to a form is in "….value"; its other data stands beside that. */
const VALUE = /\.value$/;

export function photoCopies(field: FormField): FormField[] {
  const { type, name, title = '', isImageRecognition, maxPhotos = 0 } = field;
  const copy = (ending: string, part: string): FormField => ({
    ...field,
    name: name.replace(VALUE, part),
    title: `${title}${ending}`,
    forceExport: true,
    columnDefinition: { hide: true, cellRenderer: 'photoRenderer' },
  });
  if (!VALUE.test(name)) return [];
  if (type === FormFieldType.photo) return isImageRecognition ? [copy(' - Markup', '.edit')] : [];
  if (type !== FormFieldType.multiphotos) return [];
  return Array.from({ length: maxPhotos }).flatMap((_, index) => [
    copy(` ${index}`, `.value.${index}`),
    ...(isImageRecognition ? [copy(` - Markup ${index}`, `.extraData.${index}.drawings`)] : []),
  ]);
}
