import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { choice, iconPicker } from './shared/pickers';
import { actionCollections } from './shared/tile-form';

/** The colours that the button of the action can have. */
const colors = [
  { _id: 'app-color', title: 'MAINCOLOR' },
  { _id: 'success', title: 'GREEN' },
  { _id: 'danger', title: 'RED' },
  { _id: 'info', title: 'BLUE' },
  { _id: 'energized', title: 'YELLOW' },
  { _id: 'royal', title: 'VIOLET' },
  { _id: 'stable', title: 'GREY' },
  { _id: 'dark', title: 'BLACK' },
];

const opensGrid = 'actionType == "grid"';

/** An action for the records in a tile's list. The first action is also run by a click on the record. */
@Model({ className: 'TileEntityAction' })
export class TileEntityAction {
  @Field({ type: FormFieldType.text, required: true })
  text!: string;

  @Field({ ...iconPicker, columnDefinition: { hide: true } })
  icon?: string;

  @Field({
    type: FormFieldType.autocomplete,
    values: colors,
    idOnly: true,
    translate: true,
    isLocal: true,
    columnDefinition: { hide: true },
  })
  color?: string;

  @Field({ ...choice('grid'), required: true, autoselect: true, clearable: false })
  actionType!: 'grid';

  @Field({
    ...choice(...actionCollections),
    title: 'SELECTACOLLECTION',
    required: true,
    condition: opensGrid,
  })
  collectionName?: string;

  @Field({
    type: FormFieldType.missionfield,
    title: 'FIELDS',
    multiple: true,
    condition: `${opensGrid} and collectionName == "missiondatas"`,
  })
  missionfields?: { fields: { name: string }[] }[];
}
