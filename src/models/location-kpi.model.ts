import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { choice, iconPicker } from './shared/pickers';

const { text, number, toggle } = FormFieldType;
const unlisted = { columnDefinition: { hide: true } };

/** A key figure that a company has for each store. Its values are in the store's `kpiData.<category>`. */
@Model({ className: 'LocationKpiDefinition' })
export class LocationKpiDefinition {
  @Field({ type: text, required: true, translate: true })
  title!: string;

  /** "healthscore", or a name that records in "salesdata" use. */
  @Field({ type: text, required: true, helpBeneath: 'KPICATEGORYHELP' })
  category!: string;

  @Field({ ...iconPicker, ...unlisted })
  icon?: string;

  @Field({ type: text, title: 'UNIT' })
  extraSymbol?: string;

  /** How the values of several days, or of several stores, are combined into one. */
  @Field(choice('avg', 'sum'))
  accumulator?: 'avg' | 'sum';

  @Field({ type: number, min: 0, max: 6, ...unlisted })
  numberPrecision?: number;

  /** The period that the figure's chart shows. */
  @Field({
    ...choice('week', 'month', 'quarter', 'year'),
    onChange: (_value, data: Partial<LocationKpiDefinition>) => void (data.timescalesliding ??= true),
    ...unlisted,
  })
  timescale?: string;

  /** The period ends today; otherwise it is the current week, month or year. */
  @Field({ type: toggle, condition: 'length("timescale")>0', ...unlisted })
  timescalesliding?: boolean;
}
