/** The form for the filter of a tab. */
import { FILTER_FORM } from '@kpis/kpi-forms';
import { ModelRegistry } from '@models';
import type { FormField } from '@models/form-field';
import { choice } from '@models/shared/pickers';

/** The fields of the filter. For the dashboard of one campaign there are only those about stores. */
export const filterFieldsOf = (isOfCampaign: boolean): FormField[] => {
  const fields = ModelRegistry.getModel(FILTER_FORM)?.formFields ?? [];
  if (!isOfCampaign) return fields;
  return fields
    .filter(({ name }) => name !== 'campaigns' && name !== 'campaignTags')
    .map((field) => (field.name === 'groupBy' ? { ...field, ...choice('LOCATIONTYPE', 'LOCATION', 'LOCATIONTAGS') } : field));
};
