import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import type { FormField } from './form-field';
import { choice, iconPicker, openingRoles } from './shared/pickers';

const { text, autocomplete, multiinput } = FormFieldType;
/** The animations for pages that open over others. Each one exists for opening and for closing. */
const moves = ['slideX', 'slideXReverse', 'slideY', 'fade', 'scale', 'slideXExpand', 'slideYExpand'];
const animation = (direction: 'Enter' | 'Leave'): Partial<FormField> => ({
  type: autocomplete,
  values: moves.map((move) => ({
    _id: `${move.replace(/(Reverse|Expand)?$/, `${direction}$1`)}Animation`,
    title: `MOVE${move.toUpperCase()}`,
  })),
  idOnly: true,
  isLocal: true,
  translate: true,
  condition: 'type =="modal"',
  section: 'ANIMATIONS',
});

/** A page of an app that a company has built. */
@Model({ className: 'Page' })
export class Page {
  @Field({
    ...choice('left', 'right'),
    required: true,
    condition: 'type =="navbar"',
    placeholder: 'SELECTSIDE',
    icon: 'tab',
    columnDefinition: { hide: true, width: 200 },
  })
  side?: 'left' | 'right';

  /** Buttons in the top bar need no text. */
  @Field({ type: text, required: 'not (length("side")>0)' })
  text?: string;

  @Field({ ...iconPicker, required: true, columnDefinition: { hide: true, width: 200 } })
  icon?: string;

  @Field({
    type: multiinput,
    title: 'TAB',
    isSimpleArray: true,
    allowDragAndDrop: true,
    columns: [{ label: 'TAB', required: false }],
    condition: 'not (type =="navbar")',
    hideLabel: true,
  })
  tabs?: string[];

  @Field({ ...openingRoles, title: 'ACLROLE' })
  aclRolesRef?: string[];

  @Field(animation('Enter'))
  enterAnimation?: string;

  @Field(animation('Leave'))
  leaveAnimation?: string;

  type?: string;
}
