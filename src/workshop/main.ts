/**
 * The workshop: all elements of the design system with their examples. The page shows these in frames, which load the same
 * page with another address.
 */
import '../styles.css';
import './workshop.css';

/** Pages that are opened by `?page=<name>`. */
const PAGES: Record<string, () => Promise<{ showPage(): Promise<void> }>> = {
  'model-queries': () => import('./model-queries.page'),
  forms: () => import('./forms.page'),
  rows: () => import('./rows.page'),
  form: () => import('./form.page'),
  annotations: () => import('./annotations.page'),
};

const asked = new URLSearchParams(location.search).get('page');
const load = (asked && PAGES[asked]) || (location.search ? () => import('./frame') : () => import('./workshop'));
await (await load()).showPage();
