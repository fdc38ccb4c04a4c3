import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';

const { text, number, checkbox, toggle, selectcard } = FormFieldType;
const card = (title: string, value: boolean) => ({ title, value, description: `${title}DESCRIPTION` });
const advanced = { section: 'ADVANCEDSETTINGS' } as const;

/** The settings by which the answers in a campaign are turned into points. */
@Model({ className: 'Scoring' })
export class ScoringForm {
  @Field({
    type: selectcard,
    hideLabel: true,
    translate: true,
    filterable: false,
    values: [card('PRIMARYSCORING', true), card('SECONDARYSCORING', false)],
  })
  isActive?: boolean;

  /** Must not contain a line break or a dot, as scores are stored under this title. */
  @Field({ type: text, title: 'SCORINGTITLE', required: true, help: 'SCORINGTITLEHELP' })
  title?: string;

  @Field({ type: checkbox, title: 'PERCENTAGE', columnDefinition: { width: 80 } })
  isPercentage?: boolean;

  @Field({ type: toggle, help: 'SCORINGSHOWINCARDHELP', condition: 'not (isActive == 1)' })
  showInCard?: boolean;

  @Field({ type: checkbox, ...advanced, columnDefinition: { width: 80 } })
  isLive?: boolean;

  @Field({ type: number, title: 'INITIALSCORE', ...advanced })
  initialValue?: number;

  @Field({ type: number, title: 'MINSCOREFORVALIDATION', ...advanced, condition: 'isActive == 1' })
  minValue?: number;
}
