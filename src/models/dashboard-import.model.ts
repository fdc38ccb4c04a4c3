/*
 * Asks for a dashboard first and then for charts out of it; the second input depends on the first.
 */
import { FormFieldType } from '@helpers/field-types';
import { Dashboard } from './dashboard.model';
import { Field, Model } from './decorators';
import { loadDashboardCharts } from './shared/dashboard-form';

/** The form that copies charts from another dashboard. */
@Model({ className: 'DashboardImport' })
export class DashboardImport {
  /**
   * `getSimpleFields` runs while this class is being defined, so `Dashboard` must be a real
   * import, not a type-only one. Its list lacks `tabs`, which hold the charts.
   */
  @Field({
    type: FormFieldType.autocomplete,
    collectionName: 'dashboards',
    queryFields: Dashboard.getSimpleFields(),
    required: true,
    placeholder: 'SELECTEXISTINGREPORT',
    header: 'SELECTEXISTINGREPORTHEADER',
    hideLabel: true,
    onChange: loadDashboardCharts,
  })
  existingDashboard?: Dashboard | null;
  existingDashboardRef?: string;

  /**
   * Starts with no choices and stays disabled until the chosen dashboard has an `_id`.
   */
  @Field({
    type: FormFieldType.autocomplete,
    values: [],
    isLocal: true,
    multiple: true,
    required: true,
    disabled: 'not length("existingDashboard._id")>0',
    placeholder: 'SELECTEXISTINGCHARTS',
  })
  charts?: object[];
}
