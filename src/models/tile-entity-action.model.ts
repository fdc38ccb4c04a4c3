import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { Field, Model } from './decorators';
import { choice, iconPicker } from './shared/pickers';
import { actionCollections } from './shared/tile-form';

/** The colours of the design system that the action's button may have. */
const colors = [
  { value: 'app-color', title: 'MAINCOLOR' },
  { value: 'success', title: 'GREEN' },
  { value: 'danger', title: 'RED' },
  { value: 'info', title: 'BLUE' },
  { value: 'energized', title: 'YELLOW' },
  { value: 'royal', title: 'VIOLET' },
  { value: 'stable', title: 'GREY' },
  { value: 'dark', title: 'BLACK' },
];

const opensGrid = 'actionType == "grid"';

/** What can be done with a record that a tile lists; the first is also what a click does. */
@Model({ className: 'TileEntityAction' })
export class TileEntityAction {
  @Field('TileEntityAction', { type: FormFieldType.text, required: true })
  text!: string;

  @Field('TileEntityAction', { ...iconPicker, required: true, columnDefinition: { hide: true } })
  icon!: string;

  @Field('TileEntityAction', { type: FormFieldType.autocomplete, values: colors, translate: true, isLocal: true, required: true })
  color!: string;

  @Field('TileEntityAction', { ...choice('grid'), required: true, autoselect: true, clearable: false })
  actionType!: 'grid';

  @Field('TileEntityAction', {
    ...choice(...actionCollections),
    title: 'SELECTACOLLECTION',
    required: true,
    condition: opensGrid,
  })
  collectionName?: string;

  @Field('TileEntityAction', {
    type: FormFieldType.missionfield,
    title: 'FIELDS',
    multiple: true,
    condition: `${opensGrid} and collectionName == "missiondatas"`,
  })
  missionfields?: { fields: { name: string }[] }[];
}
