/** Loads elements that are drawn by type, such as a form's fields or a list's cards, when the first of them is needed. */
import { isCodeMissing, reportUnlessOffline } from '@core/platform/missing-code';

export type ElementLoaders = Record<string, () => Promise<unknown>>;

const loaders = new Map<string, () => Promise<unknown>>();
const loads = new Map<string, Promise<boolean>>();
let loadTable: (() => Promise<ElementLoaders>) | undefined;

export function registerElements(added: ElementLoaders): void {
  for (const [tag, load] of Object.entries(added)) loaders.set(tag, load);
}

/** The client's own table is long, so it loads only with the first element that is needed. */
export function registerElementTable(load: () => Promise<ElementLoaders>): void {
  loadTable = load;
}

/** Whether the element exists, as far as the client can tell now; a missing one is not reported as an error. */
export async function hasElement(tag: string): Promise<boolean> {
  if (customElements.get(tag)) return true;
  const isTableMissing = await readTable().then(
    () => false,
    () => true,
  );
  return isTableMissing || loaders.has(tag);
}

async function readTable(): Promise<void> {
  if (loadTable) registerElements(await loadTable());
}

/** Resolves with true once the element can be drawn, or with false when it does not exist or can't be fetched, which is reported. */
export function loadElement(tag: string): Promise<boolean> {
  if (customElements.get(tag)) return Promise.resolve(true);
  let load = loads.get(tag);
  if (!load) {
    load = fetchElement(tag);
    loads.set(tag, load);
  }
  return load;
}

async function fetchElement(tag: string): Promise<boolean> {
  try {
    if (!loaders.has(tag)) await readTable();
    const fetchCode = loaders.get(tag);
    if (!fetchCode) throw new Error(`There is no element "${tag}"`);
    await fetchCode();
    return true;
  } catch (error) {
    // After a lost connection, the next call has to try again.
    if (loaders.has(tag) || loadTable) loads.delete(tag);
    if (isCodeMissing(error)) reportUnlessOffline(error);
    else reportError(error);
    return false;
  }
}
