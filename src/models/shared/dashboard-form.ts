import { sendHostRequest } from '@helpers/host-bridge';
import { compactList } from '@helpers/objects';
import type { Dashboard } from '../dashboard.model';
import type { FormField } from '../form-field';
import { type Pages, type RenderedForm, fieldOfFirstPage } from './form-hooks';

/** Loads the charts of the chosen dashboard, as the list of dashboards contains none. */
export async function loadDashboardCharts(
  dashboard: { _id: string } | null | undefined,
  data: { existingDashboard?: { _id: string } | null },
  _field: FormField,
  pages: Pages,
  form: RenderedForm,
): Promise<void> {
  const field = fieldOfFirstPage(pages, 'charts');
  if (!field) return;
  const offer = (values: object[]): void => {
    field.values = values;
    form.forceFieldUpdate(field);
  };
  offer([]);
  if (!dashboard?._id) return;
  const params = { collectionName: 'dashboards', id: dashboard._id };
  const found = await sendHostRequest<Dashboard | null>({ type: 'entity-detail', params });
  // Meanwhile, the user may have chosen another dashboard.
  if (data.existingDashboard?._id !== dashboard._id) return;
  // The filter of the other dashboard is not copied, so each chart gets its settings from before that filter.
  const items = (found?.tabs ?? []).flatMap((tab) => compactList(tab.items));
  offer(items.flatMap(({ definition, unfiltered }) => (definition ? [{ ...definition, unfiltered }] : [])));
}
