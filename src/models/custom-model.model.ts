import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import type { FormField } from './form-field';
import type { FormSlide } from './form-definition/definition';
import { Entity } from './shared/entity';
import { choice, recordGroups, timestamp } from './shared/pickers';
import { query } from './shared/relations';
import { RoleCondition } from './shared/role-conditions';

const { text, toggle } = FormFieldType;

/** The models that a dataset can add fields to. */
export const extensibleModels = ['Location', 'WaitlistVisitCreate'];

const administration = {
  type: toggle,
  section: 'ADVANCED',
  condition: RoleCondition.isAdmin,
  deleteOnHidden: false,
  columnDefinition: { hide: true },
};

/** A dataset: a kind of record that the tenant defines. Its records stand in `custommodelinstances`. */
@Model({ className: 'CustomModel', collectionName: 'custommodels', icon: 'database', ...query() })
export class CustomModel extends Entity {
  @Searchable('CustomModel')
  @Field('CustomModel', { type: text, required: true, filterable: true, sortable: true, icon: 'text-predefined' })
  title?: string;

  /** What its records are registered and addressed by; the system makes one up when it is left empty. */
  @Searchable('CustomModel')
  @Field('CustomModel', {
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

  /** They own its records. */
  @Field('CustomModel', {
    ...recordGroups,
    title: 'GROUPS',
    required: true,
  })
  group?: string[];

  @Field('CustomModel', { ...administration, filterable: true })
  isExtended?: boolean;

  @Field('CustomModel', {
    ...choice(...extensibleModels),
    section: 'ADVANCED',
    condition: [RoleCondition.isAdmin, 'isExtended == 1'],
    columnDefinition: { hide: true },
  })
  extends?: string;

  @Field('CustomModel', { ...administration, condition: [RoleCondition.isAdmin, 'isExtended == 1'] })
  showAsExtraInformationTabs?: boolean;

  @Field('CustomModel', { type: toggle, section: 'ADVANCED', filterable: true, columnDefinition: { hide: true } })
  allowInventory?: boolean;

  /** Its records are kept on devices. */
  @Field('CustomModel', { type: toggle, section: 'ADVANCED', columnDefinition: { hide: true } })
  syncOffline?: boolean;

  /** Public pages may read its fields. */
  @Field('CustomModel', administration)
  isPublic?: boolean;

  @Field('CustomModel', { ...timestamp, title: 'LASTUPDATE', visible: false, columnDefinition: { width: 180 } })
  override _lmt?: string | Date;

  type?: 'dataset';
  customAppRef?: string;
  preventAutonaming?: boolean;

  slides?: FormSlide[];
  /** Its fields when it has no pages yet. */
  fields?: FormField[] | null;
  /** How lists show its records, and the fields that stand for title, picture, position and dates. */
  appearance?: Record<string, unknown>;
}
