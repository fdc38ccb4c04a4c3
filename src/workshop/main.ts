/** The workshop: every element of the design system with its examples. The page shows them in frames of itself. */
import '../styles.css';
import './workshop.css';

/** Pages of their own, at `?page=<name>`. */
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
