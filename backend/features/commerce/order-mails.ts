/** Mails an order to the customer, and to the store that has to deal with it. */
import type { CheckoutAddress, CheckoutCustomer, ShippingMethod, Transaction } from '@contract/commerce';
import type { Visit } from '@contract/waitlist';
import type { EntityBase } from '@contract/wire';
import type { Backend } from '../../backend';
import { sayIn } from '../../outbox/dictionary';
import { isMailAddress } from '../../outbox/mail-address';
import { mailWords } from '../../outbox/mail-words';
import { storedAs } from '../../rights/places';
import { serversOf } from '../waitlist/staff';

type Words = ReturnType<typeof mailWords>;
export type Shipping = Omit<ShippingMethod, 'label'>;
interface Order {
  transaction: Transaction;
  customer: CheckoutCustomer;
  shippingAddress: CheckoutAddress;
  shipping: Shipping;
}

/** The words for each way of shipping, by its id. */
const SHIPPINGS = { standard: 'SHIPPINGSTANDARD', express: 'SHIPPINGEXPRESS', store: 'SHIPPINGTOSTORE' } as const;
const shippingName = (say: Words['say'], { shipping_method_id: id }: Shipping): string =>
  say(SHIPPINGS[id as keyof typeof SHIPPINGS]);

/** What a customer sends as his language may be anything. */
const languageOf = (sent = ''): string | undefined => /^[a-z]{2}/.exec(sent)?.[0];

/** The ways of shipping with their names in the language of the customer's browser, which is that of his page. */
export function namedFor(backend: Backend, accepted: string | undefined, methods: readonly Shipping[]): ShippingMethod[] {
  const { say } = mailWords(backend, { _id: '', language: languageOf(accepted) });
  return methods.map((method) => ({ ...method, label: shippingName(say, method) }));
}

/** `isTold`: whether the customer gets his mail, too. */
export async function mailOrder(backend: Backend, visit: Visit, order: Order, isTold: boolean): Promise<void> {
  const { customer, shippingAddress } = order;
  const store = storedAs(backend.database, 'locations', visit.locationRef);
  const tenantId = String(visit._tenantRef);
  const send = async (to: string, reader: Partial<EntityBase>, isForStore: boolean): Promise<void> => {
    const words = mailWords(backend, { ...reader, _id: '', _tenantRef: tenantId });
    const { language, say } = words;
    const name = sayIn(backend.database, tenantId, language)(String(store?.['publicTitle'] || store?.['title'] || ''));
    const { first_name, last_name, email } = customer;
    const { address, address_1, postal_code, city } = shippingAddress;
    const whereTo = [`${first_name} ${last_name}`, email, address, address_1, `${postal_code} ${city}`].filter(Boolean);
    const title = say(isForStore ? 'ORDEROFCUSTOMER' : 'ORDERATSTORE', { store: name });
    // Anybody may enter the address of somebody else: he gets nothing but the names of goods.
    const body = [...linesOf(backend, order, tenantId, words), ...(isForStore ? ['', ...whereTo] : [])];
    const content = { title, body: body.join('\n') };
    await backend.outbox.send({ kind: 'mail', to: [to], subject: title, content, links: [], tenantId });
  };
  if (isTold) await send(customer.email, { language: languageOf(visit.language) }, false);
  for (const [address, reader] of readersIn(backend, store)) await send(address, reader, true);
}

/** The store's own address, else those of its people who serve customers. */
function readersIn(backend: Backend, store: EntityBase | undefined): Map<string, Partial<EntityBase>> {
  const own = store?.['contactemail'];
  if (isMailAddress(own)) return new Map([[own, {}]]);
  const users = backend.database.collection('user');
  const people = store ? serversOf(backend, store, (id) => isMailAddress(users.get(id)?.['email'])) : [];
  return new Map(people.map((id) => [String(users.get(id)!['email']), users.get(id)!]));
}

function linesOf({ database }: Backend, { transaction, shipping }: Order, tenantId: string, { language, say }: Words) {
  const { lines, total, currency } = transaction;
  const money = new Intl.NumberFormat(language, { style: 'currency', currency });
  const sayOwn = sayIn(database, tenantId, language);
  const goods = lines.map(({ name, choice = [], reference, quantity, price }) => {
    const about = [name, ...choice].map(sayOwn).join(', ');
    return [`${quantity} × ${about}${reference ? ` (${reference})` : ''}`, price * quantity] as const;
  });
  const all = [...goods, [shippingName(say, shipping), shipping.price] as const, [say('TOTAL'), total] as const];
  return all.map(([text, cents]) => `${text}: ${money.format(cents / 100)}`);
}
