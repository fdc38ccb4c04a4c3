import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { Field, Model } from './decorators';
import { choice, iconPicker } from './shared/pickers';

const { text, number, toggle } = FormFieldType;
const unlisted = { columnDefinition: { hide: true } };

/** A key figure that the tenant keeps of each store, under `kpiData.<category>`. */
@Model({ className: 'LocationKpiDefinition' })
export class LocationKpiDefinition {
  @Field('LocationKpiDefinition', { type: text, required: true, translate: true })
  title!: string;

  /** "healthscore", or what the records of "salesdata" name. */
  @Field('LocationKpiDefinition', { type: text, required: true, helpBeneath: 'KPICATEGORYHELP' })
  category!: string;

  @Field('LocationKpiDefinition', { ...iconPicker, ...unlisted })
  icon?: string;

  @Field('LocationKpiDefinition', { type: text, title: 'UNIT' })
  extraSymbol?: string;

  /** How the values of some time, or of several stores, become one. */
  @Field('LocationKpiDefinition', choice('avg', 'sum'))
  accumulator?: 'avg' | 'sum';

  @Field('LocationKpiDefinition', { type: number, min: 0, max: 6, ...unlisted })
  numberPrecision?: number;

  /** Which time its chart shows. */
  @Field('LocationKpiDefinition', {
    ...choice('week', 'month', 'quarter', 'year'),
    onChange: (_value, data: Partial<LocationKpiDefinition>) => void (data.timescalesliding ??= true),
    ...unlisted,
  })
  timescale?: string;

  /** The time reaches back from today; else it is the current week, month or year. */
  @Field('LocationKpiDefinition', { type: toggle, condition: 'length("timescale")>0', ...unlisted })
  timescalesliding?: boolean;
}
