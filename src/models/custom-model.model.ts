import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import type { FormField } from './form-field';
import type { FormSlide } from './form-definition/definition';
import { Entity } from './shared/entity';
import { choice, recordGroups, timestamp } from './shared/pickers';
import { query } from './shared/relations';
import { RoleCondition } from './shared/role-conditions';

const { text, toggle } = FormFieldType;

/** The models to which a dataset can add fields. */
export const extensibleModels = ['Location', 'WaitlistVisitCreate'];

const administration = {
  type: toggle,
  section: 'ADVANCED',
  condition: RoleCondition.isAdmin,
  deleteOnHidden: false,
  columnDefinition: { hide: true },
};

/** A dataset: a kind of record that a company has defined itself. The records are in `custommodelinstances`. */
@Model({ className: 'CustomModel', collectionName: 'custommodels', icon: 'database', ...query() })
export class CustomModel extends Entity {
  @Searchable()
  @Field({ type: text, required: true, filterable: true, sortable: true, icon: 'text-predefined' })
  title?: string;

  /** The name by which the dataset's model and its records are addressed. The backend makes one when it is left empty. */
  @Searchable()
  @Field({
    type: text,
    title: 'DATASETNAME',
    help: 'DATASETNAMEHELP',
    readonly: 'getAttributeValue("_ect")',
    section: 'ADVANCED',
    condition: RoleCondition.isAdmin,
    deleteOnHidden: false,
    columnDefinition: { hide: true },
  })
  name!: string;

  /** The groups that own the records of the dataset. */
  @Field({
    ...recordGroups,
    title: 'GROUPS',
    required: true,
  })
  group?: string[];

  @Field({ ...administration, filterable: true })
  isExtended?: boolean;

  @Field({
    ...choice(...extensibleModels),
    section: 'ADVANCED',
    condition: [RoleCondition.isAdmin, 'isExtended == 1'],
    columnDefinition: { hide: true },
  })
  extends?: string;

  @Field({ ...administration, condition: [RoleCondition.isAdmin, 'isExtended == 1'] })
  showAsExtraInformationTabs?: boolean;

  @Field({ type: toggle, section: 'ADVANCED', filterable: true, columnDefinition: { hide: true } })
  allowInventory?: boolean;

  /** Devices keep the records for work without a network. */
  @Field({ type: toggle, section: 'ADVANCED', columnDefinition: { hide: true } })
  syncOffline?: boolean;

  /** Pages for people without an account can read the dataset's fields. */
  @Field(administration)
  isPublic?: boolean;

  @Field({ ...timestamp, title: 'LASTUPDATE', visible: false, columnDefinition: { width: 180 } })
  override _lmt?: string | Date;

  type?: 'dataset';
  customAppRef?: string;
  preventAutonaming?: boolean;

  slides?: FormSlide[];
  /** The fields of a dataset without pages. */
  fields?: FormField[] | null;
  /** How lists show the records, and which fields contain their title, picture, position and dates. */
  appearance?: Record<string, unknown>;
}
