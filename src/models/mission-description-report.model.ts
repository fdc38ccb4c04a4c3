/*
 * Describes, as metadata passed to `Field`, a form for the report settings and recipients of a
 * campaign. The conditions are strings that name other properties of the same record, here `type`
 * and `audit`, so the compiler does not notice when a renamed property leaves them behind. Shared
 * option objects are spread first and single keys follow, because the later key wins.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { imageFilters, imageMimeTypes } from './shared/mime-types';
import { choice } from './shared/pickers';

const { toggle, photo, emailreport, information } = FormFieldType;

/**
 * Each call returns a new object. `part('PDFSHOWMISSIONSCORINGHELP')` followed by `ofMissions`
 * gives a toggle with that help text, a hidden column and the condition `type != "poll"`.
 */
const part = (help: string) => ({ type: toggle, help, columnDefinition: { hide: true } });
/** Polls have no such settings. */
const ofMissions = { condition: 'type != "poll"' } as const;

/** What the printed report of a mission contains, and who gets it. */
@Model({ className: 'MissionDescriptionReport' })
export class MissionDescriptionReport {
  @Field({
    type: toggle,
    title: 'ISAUDIT',
    helpBeneath: 'ISAUDITTELLS',
    condition: 'type == "mission"',
  })
  audit?: boolean;

  @Field(part('PDFSHOWMISSIONINFORMATIONHELP'))
  pdfShowMissionInformation?: boolean;

  @Field({ ...part('PDFSHOWMISSIONSCORINGHELP'), ...ofMissions })
  pdfShowMissionScoring?: boolean;

  @Field({ ...part('PDFSHOWMISSIONFIELDINSTRUCTIONSHELP'), ...ofMissions })
  pdfShowMissionFieldInstructions?: boolean;

  /**
   * Follows the `audit` toggle instead of `type`. Spreading `ofMissions` after this condition
   * would replace it, not add to it.
   */
  @Field({ ...part('PDFSHOWMISSIONGROUPANSWERSHELP'), condition: 'audit == 1' })
  pdfShowMissionAudit?: boolean;

  @Field({ ...part('PDFSHOWMISSIONPHOTOSINAPPENDIXHELP'), ...ofMissions })
  pdfShowMissionPhotosInAppendix?: boolean;

  @Field({
    title: 'HEADERPHOTO',
    type: photo,
    required: false,
    filters: imageFilters,
    accept: imageMimeTypes.join(', '),
    allowLibrary: true,
    allowUnsplash: true,
    allowUserImages: true,
    crop: 'square',
    maxWidth: 200,
    maxHeight: 200,
  })
  pdfHeaderPhoto?: string;

  @Field({ ...choice('PORTRAIT', 'LANDSCAPE'), title: 'ORIENTATION', required: false })
  pdfOrientation?: string;

  @Field({ type: toggle, section: 'ADVANCEDSETTINGS', columnDefinition: { width: 80 } })
  disableLocationNotificationemail?: boolean;

  @Field({
    title: 'NOTIFICATIONEMAILS',
    type: emailreport,
    section: 'ADVANCEDSETTINGS',
    showUsers: true,
    filterable: false,
    sortable: false,
  })
  notificationemail?: string[];

  @Field({
    type: information,
    readonly: true,
    hideLabel: true,
    description: 'INFORMATIONFIELDSNOTDISPLAYEDBYDEFAULT',
  })
  info?: never;

  /**
   * Has no `Field` of its own, but the conditions above compare it.
   */
  type?: string;
}
