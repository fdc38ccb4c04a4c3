/** What all charts of a tab can be narrowed to. */
import { FILTER_FORM } from '@kpis/kpi-forms';
import { ModelRegistry } from '@models';
import type { FormField } from '@models/form-field';
import { choice } from '@models/shared/pickers';

/** Within one campaign its stores are told apart, and nothing else. */
export const filterFieldsOf = (isOfCampaign: boolean): FormField[] => {
  const fields = ModelRegistry.getModel(FILTER_FORM)?.formFields ?? [];
  if (!isOfCampaign) return fields;
  return fields
    .filter(({ name }) => name !== 'campaigns' && name !== 'campaignTags')
    .map((field) => (field.name === 'groupBy' ? { ...field, ...choice('LOCATIONTYPE', 'LOCATION', 'LOCATIONTAGS') } : field));
};
