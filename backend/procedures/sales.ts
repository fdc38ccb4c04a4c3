/** Rules that an analysis of the sales recommends. The analysis is made elsewhere; here its rules are read, published and archived. */
import { hasPermission } from '@contract/permissions';
import type { EntityBase } from '@contract/wire';
import { type SalesHistory, comparisonOf, dailyOf, ruleOf, summaryOf, totalOf } from '../features/analytics/sales';
import type { Call, ProcedureTable } from '../backend';
import { forbidden, invalid, notFound } from '../http/errors';
import { checkShape } from '../http/shapes';

const RULES = 'salesairecommandation';

/** The company of the caller, if he may see the analysis. */
function readerOf({ caller }: Call): string {
  // Both are needed: somebody with storeinsights but without stat is refused.
  if (!caller.roles.includes('stat') || !hasPermission(caller.roles, 'canViewSalesAI')) throw forbidden();
  return caller.tenantId;
}

/**
 * Asks readerOf first, so whoever reads the history through this has passed the check of rights.
 */
const historyOf = (call: Call): SalesHistory[] =>
  call.backend.database.collection('salesaihistory').all(readerOf(call)) as SalesHistory[];

function soldOf(params: { sku: string; stores: string[] }, call: Call): SalesHistory | undefined {
  return historyOf(call).find(({ sku }) => sku === params.sku);
}

/** Changes these rules, all or none. */
async function change(call: Call, ids: readonly number[], changesOf: (id: number) => object): Promise<{ count: number }> {
  const tenantId = readerOf(call);
  const rules = call.backend.database.collection(RULES);
  // Keyed by the number that clients send, not by _id: rule 1 has the _id rule1.
  const known = new Map(rules.all(tenantId).map((rule) => [rule['id'], rule]));
  // All are looked up before anything is written, so one unknown id leaves the others as they
  // were.
  const changed = ids.map((id): EntityBase => {
    const rule = known.get(id);
    if (!rule) throw notFound('This rule is gone');
    return { ...rule, ...changesOf(id) };
  });
  // An empty list writes nothing and answers a count of 0.
  if (changed.length) await rules.put(changed, { userId: call.caller.userId, operation: 'sales rules' });
  return { count: changed.length };
}

export const procedures = {
  getSalesAIRecommandations: (_, call) => {
    // Must stay first: it refuses those without the right, and the rules below are read without a
    // check of their own.
    const history = historyOf(call);
    const { backend, caller } = call;
    const rules = backend.database.collection(RULES).all(caller.tenantId).map(ruleOf);
    // The sku of the history is matched with the title of a product. Products without an address
    // for their image get no entry in pictures.
    const wanted = { where: { title: { inq: history.map(({ sku }) => sku) } }, fields: ['title', 'image'], limit: 0 };
    const pictures = backend.records.find(caller, 'products', wanted).flatMap(({ title, image }) => {
      const address = (image as { _downloadURL?: string } | null)?._downloadURL;
      return address ? [[String(title), address] as const] : [];
    });
    return { ...summaryOf(rules, history), pictures: Object.fromEntries(pictures) };
  },
  getSalesAIToTalSales: (_, call) => totalOf(historyOf(call)),
  getSalesAiSales: (params, call) => {
    const history = soldOf(params, call);
    return history ? dailyOf(history, params.stores) : [];
  },
  getSalesAISalesComparison: (params, call) => {
    const history = soldOf(params, call);
    return history ? comparisonOf(history, params.stores) : [];
  },

  publishSalesAIRules: (params, call) => {
    // Comes before the stores are looked at, so that others do not learn from a 400 or 404 what
    // exists.
    const tenantId = readerOf(call);
    for (const rule of params.rules) checkShape(rule, { id: 'number', clientid: 'name' });
    const stores = new Set(call.backend.database.collection('locations').all(tenantId).map(({ clientid }) => clientid)); // prettier-ignore
    // Stores that have closed since the analysis are left out; the rules of the others are published.
    const open = params.rules.filter(({ clientid }) => stores.has(clientid));
    // An empty list goes through and changes nothing. A rule for G9 alone gives 400, but beside
    // one for G1 it is merely passed over.
    if (params.rules.length && !open.length) throw invalid('There is no such store');
    // A rule named twice is changed once, with the clientid that came last.
    const asked = new Map(open.map(({ id, clientid }) => [id, clientid]));
    return change(call, [...asked.keys()], (id) => ({ published: true, clientid: asked.get(id) }));
  },
  // The rule stays in the collection and keeps its published flag; the summary still lists it but
  // does not add it up.
  putAwaySalesAIRule: (params, call) => {
    readerOf(call);
    return change(call, [params.id], () => ({ active: false }));
  },
} satisfies ProcedureTable;
