/*
 * Builds a form from a required choice between three cards and a mission title that may stay
 * empty.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';

/**
 * The title is also the stored value, so renaming a text key changes the data.
 * `card('REPUBLISHONALLSTORES', 'allstores')` stores `REPUBLISHONALLSTORES`, takes its description
 * from `REPUBLISHONALLSTORESDESC` and shows `allstores.svg`.
 */
const card = (title: string, picture: string) => ({
  title,
  value: title,
  description: `${title}DESC`,
  image: `./assets/empty-state/${picture}.svg`,
});

/** The stores that get the missions of a campaign which is published once more. */
@Model({ className: 'MissionDescriptionRepublish' })
export class MissionDescriptionRepublish {
  @Field({
    type: FormFieldType.selectcard,
    title: 'CAMPAIGNLOCATIONSOPTION',
    hideLabel: true,
    header: 'CAMPAIGNLOCATIONSOPTION',
    required: true,
    translate: true,
    values: [
      card('REPUBLISHONALLSTORES', 'allstores'),
      card('REPUBLISHONAVAILABLESTORES', 'availablestores'),
      card('REPUBLISHONSELECTEDSTORES', 'selectedstores'),
    ],
  })
  locationOptions?: string;

  @Field({
    type: FormFieldType.text,
    title: 'CUSTOMISEMISSIONTITLE',
    placeholder: 'ADDTITLE',
    help: 'CUSTOMISEMISSIONTITLEHELP',
  })
  missionTitle?: string;
}
