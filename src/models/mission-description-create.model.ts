/*
 * Describes the form for a campaign's own settings, such as its title, groups, look and tags.
 * Which fields appear depends on condition strings: some come from `campaign-types`, others read
 * `type` or `forceAisle` from the same data. The class has no collection of its own.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { isActivated, isForGroups } from './form-definition/campaign-types';
import type { StoredFile } from './shared/entity';
import { imageFilters, imageMimeTypes } from './shared/mime-types';
import { audienceLanguagePicker, groupPicker, iconPicker, ofNextMissions, tagPicker } from './shared/pickers';

const { text, textarea, toggle, color, autocomplete } = FormFieldType;

/**
 * Spread after `type` and before `condition`, so each field can still set its own condition.
 */
const advanced = { fold: 'SELDOMNEEDED', icon: 'store' } as const;

/** The settings of a campaign itself, without its form. */
@Model({ className: 'MissionDescriptionCreate' })
export class MissionDescriptionCreate {
  /**
   * Typed `never` because it holds no value; it only gives the note a place in the form.
   */
  @Field(ofNextMissions('LOOKOFNEXTMISSIONS'))
  info?: never;

  @Field({ type: text, required: true, sortable: true, exportOrder: 2 })
  title?: string;

  /**
   * Where the condition hides this required field, `deleteOnHidden: false` keeps the groups that
   * are already set.
   */
  @Field({
    ...groupPicker,
    title: 'GROUPS',
    required: true,
    condition: isForGroups,
    deleteOnHidden: false,
  })
  group?: string[];

  @Field({
    type: textarea,
    title: 'DESCRIPTION',
    required: false,
    filterable: false,
    sortable: false,
    language: 'html',
  })
  text?: string;

  @Field({ type: text, title: 'CAMPAIGNUNIQUEKEYPREFIX', help: 'CAMPAIGNUNIQUEKEYPREFIXHELP' })
  uniqueKeyPrefix?: string;

  @Field({ ...audienceLanguagePicker, required: true, help: 'LANGUAGETOOLTIP' })
  language?: string;

  /**
   * The parentheses make `not` apply to the whole of `isActivated`, even if that expression joins
   * several parts. `missionTags` uses the same negated condition, so the two appear together, and
   * not alongside `skipLocation` or `forceAisle`.
   */
  @Field({
    type: autocomplete,
    title: 'PICTURE',
    collectionName: 'files',
    required: false,
    filters: imageFilters,
    hiddenFields: ['mimeType'],
    accept: imageMimeTypes.join(', '),
    pageSize: 20,
    maxWidth: 160,
    maxHeight: 160,
    crop: 'square',
    filterable: false,
    sortable: false,
    columnDefinition: { name: '_downloadURL' },
    condition: `not (${isActivated})`,
  })
  icon?: StoredFile;

  @Field({ type: color, columnDefinition: { width: 60 } })
  color?: string;

  @Field({ ...iconPicker, title: 'ZUVEXAICON', required: false })
  processIcon?: string;

  @Field({
    ...tagPicker('missiondescriptions'),
    title: 'CAMPAIGNTAGS',
    filterable: true,
    clearable: true,
    subQuery: { field: 'descriptionRef', values: '_id' },
  })
  tags?: string[];

  /**
   * Shown only while `type` is "service".
   */
  @Field({
    type: textarea,
    title: 'THANKSFORSENDING',
    helpBeneath: 'THANKSFORSENDINGTELLS',
    condition: 'type == "service"',
  })
  successtext?: string;

  @Field({
    ...tagPicker('missions'),
    fold: 'SELDOMNEEDED',
    title: 'TAGSOFMISSIONS',
    helpBeneath: 'TAGSOFMISSIONSTELLS',
    clearable: true,
    condition: `not (${isActivated})`,
  })
  missionTags?: string[];

  /**
   * Unlike `forceAisle` below, this sets `deleteOnHidden: false`, so its value outlasts the hiding
   * of the field.
   */
  @Field({ type: toggle, ...advanced, condition: isActivated, deleteOnHidden: false })
  skipLocation?: boolean;

  @Field({ type: toggle, ...advanced, condition: isActivated })
  forceAisle?: boolean;

  /**
   * Needs both parts: with `forceAisle` off, the tags stay hidden even if `isActivated` holds. The
   * string names `forceAisle` literally, so renaming that property means changing it here too.
   */
  @Field({
    ...tagPicker('aisles'),
    fold: 'SELDOMNEEDED',
    filterable: true,
    exportOrder: 10,
    subQuery: { field: 'aisleRef', values: '_id' },
    condition: `(${isActivated}) and forceAisle == 1`,
  })
  aislesTags?: string[];

  type?: string;
}
