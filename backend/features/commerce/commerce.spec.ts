/*
 * Plays the shared basket and the checkout through the backend's routes, from the first change of
 * a basket to the mails about an order. A new backend with one store, one product and two visits
 * starts before each test, so no basket, order or mail is carried over. Small helpers wrap the
 * routes: a test fills the basket of a visit, takes a cart through the steps of the checkout,
 * submits it, and then compares the basket, the answers and the mails that the backend has
 * collected. The basket has to be filled before the cart is submitted, because an order is checked
 * against it.
 */
import { REFUSED_TEST_CARD, SHARED_BASKET, type Sku, TEST_CARD } from '@contract/commerce';
import type { MailContent } from '@contract/routes';
import { connectWith } from '../../testing/listener';
import { acl, startTestBackend, type TestBackend } from '../../testing/test-backend';
import { COMMERCE_PRODUCTS } from './catalogue';

/**
 * Prices are in hundredths of a pound: 1250 is £12.50, which is why two small cushions stand in
 * the mail as £25.00. The variant's value comes back there as the choice behind the name.
 */
const sku = (id: string, sale_price: number): Sku => ({
  id,
  name: `Cushion ${id}`,
  sale_price,
  currency: 'GBP',
  albums: [],
  variant_values: [{ variant: 'Size', value: `${id} one` }],
});
/**
 * The empty second line must leave no blank line in the mail to the store.
 */
const ADDRESS = {
  address: '12 Rue Mercière',
  address_1: '',
  city: 'Lyon',
  postal_code: '69002',
  country: 'FR',
  state: 'UNKNOWN',
};
const CUSTOMER = { first_name: 'Ada', last_name: 'Roux', email: 'ada@mail.example' };
/**
 * The price sent along is 1 whatever the product costs. A basket that shows 1250 therefore proves
 * that the price came from the catalogue and not from the sender.
 */
const item = (id: string, quantity = 1, shared = false) => ({
  sku: { ...sku(id, 1) },
  productId: 'x',
  quantity,
  shared,
  hide: false,
});

describe('shopping together', () => {
  let backend: TestBackend;
  // These two hold the tokens of the visits, not their ids, and are set anew before each test.
  let ada: string;
  let ben: string;
  beforeEach(async () => {
    backend = await startTestBackend();
    // Both visits lie in the same store with the same rights, so a refusal for ben cannot come
    // from the store or its group; it has to come from the visit.
    const visit = { _tenantRef: 'garden', locationRef: 'lyon', state: 'SERVING', _acl: acl(['north-1']) };
    const goods = { _tenantRef: 'garden', title: 'Cushion', tags: ['Home'], skus: [sku('small', 1250), sku('large', 300)] };
    await backend.fill({
      locations: [{ _id: 'lyon', _tenantRef: 'garden', title: 'Lyon', group: ['north-1'] }],
      waitlistZuvexaVisits: ['ada', 'ben'].map((_id) => ({ _id, ...visit, customerRef: `c-${_id}` })),
      [COMMERCE_PRODUCTS]: [{ _id: 'cushion', ...goods }],
      user: [
        { ...backend.database.collection('user').get('seller')!, roles: ['store', 'virtualshopping'] },
        // The people at the till share an account without an address.
        {
          _id: 'till',
          username: 'till',
          _tenantRef: 'garden',
          locationRef: 'lyon',
          roles: ['virtualshopping'],
          _acl: acl(['north-1']),
        },
      ],
    });
    // The last argument repeats the customerRef of the visit, c-ada for ada, so that the token
    // belongs to the customer of that visit.
    const tokenOf = (id: string) =>
      backend.accounts.linkToken(backend.caller('admin'), { collectionName: 'waitlistZuvexaVisits', id }, 60, `c-${id}`);
    [ada, ben] = await Promise.all([tokenOf('ada'), tokenOf('ben')]);
  });
  afterEach(() => backend.stop());

  // With the commerce goods gone, the company's own products take their place, but just those with
  // a price: the rake has none, so it is neither found nor opened.
  it('a company without goods at the service sells what it has a price for itself', async () => {
    const product = { _tenantRef: 'garden', _acl: acl(['all']) };
    await backend.database.collection(COMMERCE_PRODUCTS).delete(['cushion']);
    await backend.fill({
      products: [
        { _id: 'fern', title: 'Fougère Øst', price: 4.5, description: '<p>Green &amp; <b>hard</b>y</p>', ...product },
        { _id: 'rake', title: 'Rake of the store', ...product },
      ],
    });
    // The search has to match Fougère Øst although the words are turned round and written without
    // accents and without the Ø.
    const { data } = (await call('seller', 'getProducts', { search: 'ost fougere' })).body;
    // The price of 4.5 becomes 450 hundredths, the product's id serves as that of its one sku, and
    // the description loses its tags and entities.
    expect(data).toMatchObject([
      { _id: 'fern', price: 4.5, description: 'Green & hardy', skus: [{ id: 'fern', sale_price: 450 }] },
    ]);
    await change('seller', { id: 'a', type: 'ADD_TO_BASKET', item: item('fern', 2, true) });
    expect(await basket('seller')).toEqual([['fern', 450, 2, true]]);
    expect((await call('seller', 'getProductById', { productId: 'rake' })).status).toBe(404);
  });

  // The fern is for all, the pine for the seller, and the palm for a group that neither of them
  // has. So ada gets one product and one tag, the seller two of each.
  it('offers customers what the store has, and those who serve them what they read themselves', async () => {
    const product = { _tenantRef: 'garden', price: 1 };
    await backend.database.collection(COMMERCE_PRODUCTS).delete(['cushion']);
    await backend.fill({
      products: [
        { _id: 'fern', title: 'Fern', tags: ['Plants'], ...product, _acl: acl(['all']) },
        { _id: 'palm', title: 'Palm', tags: ['Trees'], ...product, _acl: acl(['south']) },
        { _id: 'pine', title: 'Pine', tags: ['Trees'], ...product, _acl: acl(['seller']) },
      ],
    });
    const offered = async (who: string) => {
      const [{ body: goods }, { body: tags }] = [await call(who, 'getProducts'), await call(who, 'getProductTags')];
      return [goods.data.map(({ _id }: { _id: string }) => _id), tags.length];
    };
    expect([await offered(ada), await offered('seller')]).toEqual([[['fern'], 1], [['fern', 'pine'], 2]]); // prettier-ignore
    await change('seller', { type: 'ADD_TO_BASKET', item: item('pine') });
    // Once the seller has put it into the basket, ada sees the pine there, although it was not
    // among the goods offered to her. Its price of 1 has become 100.
    expect(await basket(ada)).toEqual([['pine', 100, 1, false]]);
  });

  // Anything other than the word seller is taken for a token, so a customer is named by the
  // variable and not by an id.
  const call = (who: string, name: string, body: object = {}) =>
    backend.call(who === 'seller' ? 'seller' : { token: who }, 'POST', `/external/api/violet/${name}`, body);
  // Whoever calls, the change goes to the basket of ada's visit. A test that needs the basket of
  // ben has to use the route itself.
  const change = async (who: string, message: object) => (await call(who, 'changeBasket', { visitRef: 'ada', message })).body;
  // Shortens each line to id, price, quantity and whether it is shared, in the order of the
  // basket.
  const basket = async (who: string) =>
    (await call(who, 'getBasket', { visitRef: 'ada' })).body.basket.map((line: never) => {
      const { sku: { id, sale_price }, quantity, shared } = line as ReturnType<typeof item>; // prettier-ignore
      return [id, sale_price, quantity, shared];
    });
  // Takes a cart through each step but the submission. The way of shipping comes last, since a new
  // shipping address asks for it again. The default for the customer is read at each call and so
  // is the token of the running test.
  const checkout = async (lines: Record<string, number>, who = ada): Promise<string> => {
    const { id: cartId } = (await call(who, 'createCart')).body;
    await Promise.all(
      Object.entries(lines).map(([skuId, quantity]) => call(who, 'addProductToCart', { cartId, skuId, quantity, price: 1 })),
    );
    await call(who, 'applyCustomerToCart', { cartId, customer: CUSTOMER });
    await call(who, 'applyShippingAddressToCart', { cartId, address: ADDRESS });
    await call(who, 'applyBillingAddressToCart', { cartId, address: ADDRESS });
    await call(who, 'applyPaymentMethod', { cartId, cardId: TEST_CARD });
    await call(who, 'applyShippingMethod', { cartId, bagId: 'parcel', shippingMethodId: 'standard' });
    return cartId;
  };

  // Change d is sent twice at once with the same id and must count once: counted twice, it would
  // bring the small cushions to 3 instead of 2.
  it('keeps what both have done, each change once, at the prices of the catalogue', async () => {
    const listener = await connectWith(backend, ada);
    // A customer may listen to the channel of her own visit, but not to that of another, and may
    // not publish even in her own: otherwise the empty basket sent here could reach the store past
    // the checks of changeBasket.
    expect((await listener.ask({ join: `${SHARED_BASKET}ada` })).error).toBeUndefined();
    expect((await listener.ask({ join: `${SHARED_BASKET}ben` })).error).toBeDefined();
    expect((await listener.ask({ publish: `${SHARED_BASKET}ada`, message: { basket: [] } })).error).toBeDefined();
    await change('seller', { id: 'a', type: 'ADD_TO_BASKET', item: item('small', 1, true) });
    await change(ada, { id: 'c', type: 'ADD_TO_BAG', item: item('small') });
    await Promise.all([
      change('seller', { id: 'b', type: 'ADD_TO_BASKET', item: item('large', 2, true) }),
      change(ada, { id: 'd', type: 'ADD_TO_BASKET', item: item('small') }),
      change(ada, { id: 'd', type: 'ADD_TO_BASKET', item: item('small') }),
    ]);
    const expected = [
      ['small', 1250, 2, false],
      ['large', 300, 2, true],
    ];
    expect([await basket('seller'), await basket(ada)]).toEqual([expected, expected]);
    // Ben's token is valid, but opens neither reading nor changing the basket of another visit.
    expect((await call(ben, 'getBasket', { visitRef: 'ada' })).status).toBe(403);
    expect(
      (await call(ben, 'changeBasket', { visitRef: 'ada', message: { type: 'ADD_TO_BASKET', item: item('small') } })).status,
    ).toBe(403);
  });

  it('names the ways of shipping in the language of the browser', async () => {
    const { body: cart } = await call(ada, 'createCart');
    const labels = async (language: string) => {
      const headers = { 'accept-language': language };
      const path = '/external/api/violet/getShippingMethods';
      const { body } = await backend.call({ token: ada }, 'POST', path, { cartId: cart.id }, headers);
      return (body as unknown as { label: string }[]).map(({ label }) => label);
    };
    // There are no Polish words here, so pl falls back to English, while fr-FR,fr;q=0.9 is cut to
    // its first two letters, fr. The second way of shipping is compared because its name differs
    // between the two languages.
    expect([(await labels('pl'))[1], (await labels('fr-FR,fr;q=0.9'))[1]]).toEqual(['Express, tomorrow', 'Express, demain']);
  });

  it('takes one order and one payment, and what was bought cannot be bought again', async () => {
    await change(ada, { type: 'ADD_TO_BASKET', item: item('small', 2) });
    await change(ada, { type: 'ADD_TO_BASKET', item: item('large', 1) });
    // Both carts are completed while the basket still holds the goods. The second is thus refused
    // later because of the first order, and not because it was wrong from the start.
    const [cartId, second] = [await checkout({ small: 2, large: 1 }), await checkout({ small: 2 })];
    // Two submissions of one cart run at the same time, as after a double click. Both must get the
    // same order, with a single payment behind them.
    const answers = await Promise.all([1, 2].map(() => call(ada, 'submitCart', { cartId })));
    // 2500 for the small cushions, 300 for the large one and 490 for standard shipping make 3290,
    // the £32.90 of the mail.
    const order = { total: 2 * 1250 + 300 + 490, currency: 'GBP' };
    expect(answers.map(({ body }) => body)).toMatchObject([order, order]);
    expect(backend.mails.filter(({ kind }) => kind === 'payment')).toHaveLength(1);
    const lines =
      '2 × Cushion small, small one (small): £25.00\n1 × Cushion large, large one (large): £3.00\nStandard, 3 to 5 days: £4.90\nTotal: £32.90';
    const mails = backend.mails
      .filter(({ kind }) => kind === 'mail')
      .map(({ to, content }) => [to[0], (content as MailContent).body]);
    // The customer's mail ends with the total. The name and address he has entered go to the store
    // alone.
    expect(mails).toEqual([
      [CUSTOMER.email, lines],
      ['seller@example.org', `${lines}\n\nAda Roux\n${CUSTOMER.email}\n12 Rue Mercière\n69002 Lyon`],
    ]);
    expect(await basket('seller')).toEqual([]);
    expect((await call(ada, 'submitCart', { cartId: second })).body).toMatchObject({ error: { message: 'BASKETHASCHANGED' } });
    // The store had no network, and did not know of the order.
    await change('seller', { type: 'UPDATE_BASKET_ITEM', skuId: 'small', orders: 0, item: item('large') });
    // The late change still counts 0 orders although one has been taken, so it must not bring
    // anything back into the basket.
    expect(await basket(ada)).toEqual([]);
  });

  // The cart is complete before the store is archived. The order must still go through, and the
  // seller must still be found as its reader.
  it('mails an order to the people of a store that was archived meanwhile', async () => {
    await change(ada, { type: 'ADD_TO_BASKET', item: item('small') });
    const cartId = await checkout({ small: 1 });
    expect((await backend.call('admin', 'POST', '/api/locations/archive', { ids: ['lyon'] })).status).toBe(200);
    expect((await call(ada, 'submitCart', { cartId })).status).toBe(200);
    const mails = backend.mails.filter(({ kind }) => kind === 'mail').map(({ to, subject }) => [to[0], subject]);
    expect(mails).toEqual([
      [CUSTOMER.email, 'Your order at Lyon'],
      ['seller@example.org', 'A customer has ordered at Lyon'],
    ]);
  });

  it('lets people go on without a product that is sold no more', async () => {
    await change('seller', { type: 'ADD_TO_BASKET', item: item('small', 1, true) });
    await change(ada, { type: 'ADD_TO_BASKET', item: item('large') });
    const cartId = await checkout({ large: 1 });
    await backend.database.collection(COMMERCE_PRODUCTS).delete(['cushion']);
    const changed = { error: { message: 'BASKETHASCHANGED' } };
    expect((await call(ada, 'priceCart', { cartId })).body).toMatchObject(changed);
    expect((await call(ada, 'submitCart', { cartId })).body).toMatchObject(changed);
    expect((await call(ada, 'addProductToCart', { cartId, skuId: 'large', quantity: 1 })).status).toBe(404);
    // Without the product, asking for one piece gives 404, but a quantity of 0 has to be accepted,
    // so that the cart can be rid of the line.
    expect((await call(ada, 'addProductToCart', { cartId, skuId: 'large', quantity: 0 })).status).toBe(200);
    // Hiding and removing must work without the product too, or its line would stay in the basket
    // for good.
    expect((await change(ada, { type: 'HIDE_BASKET_ITEM', item: item('small') })).basket[0]).toMatchObject({ hide: true });
    for (const id of ['small', 'large']) await change('seller', { type: 'REMOVE_FROM_BASKET', item: item(id) });
    expect(await basket(ada)).toEqual([]);
  });

  it('refuses the orders of others, cards and addresses, and asks for the shipping to a new address', async () => {
    await change(ada, { type: 'ADD_TO_BASKET', item: item('small') });
    const cartId = await checkout({ small: 1 });
    expect((await call(ben, 'submitCart', { cartId })).status).toBe(403);
    expect((await call('seller', 'createCart')).status).toBe(403);
    // Gives the message of the refusal, or undefined when the step was accepted.
    const refusal = async (name: string, body: object) => (await call(ada, name, { cartId, ...body })).body.error?.message;
    expect(await refusal('applyPaymentMethod', { cardId: REFUSED_TEST_CARD })).toBe('CARDREFUSED');
    // The refused card also undoes the valid one that checkout had applied, so the cart cannot be
    // submitted until a card is applied again.
    expect(await refusal('submitCart', {})).toBe('CHECKOUTINCOMPLETE');
    await call(ada, 'applyPaymentMethod', { cartId, cardId: TEST_CARD });
    expect(await refusal('applyShippingAddressToCart', { address: { ...ADDRESS, postal_code: '00000' } })).toBe('ADDRESSREFUSED');
    await call(ada, 'applyShippingAddressToCart', { cartId, address: ADDRESS });
    // The card is valid again and the address is accepted, but the way of shipping was chosen
    // before the address was applied anew and has to be chosen again.
    expect(await refusal('submitCart', {})).toBe('CHECKOUTINCOMPLETE');
    expect(backend.mails).toEqual([]);
  });

  it('takes no orders without end, and mails no stranger again and again', async () => {
    const order = async (who: string, visitRef: string) => {
      // An order empties the basket, so each round has to fill it again before the next checkout.
      await call(who, 'changeBasket', { visitRef, message: { type: 'ADD_TO_BASKET', item: item('small') } });
      return (await call(who, 'submitCart', { cartId: await checkout({ small: 1 }, who) })).body.error?.seconds;
    };
    const made: unknown[] = [];
    while (made.length < 11) made.push(await order(ada, 'ada'));
    // Ten orders pass without an error. The eleventh is told to wait about an hour: a precision of
    // -1 allows a difference of less than 5 seconds from 3600.
    expect(made).toEqual([...Array.from({ length: 10 }), expect.closeTo(3600, -1)]);
    expect(await order(ben, 'ben')).toBeUndefined();
    const mailed = (address: string) => backend.mails.filter(({ kind, to }) => kind === 'mail' && to.includes(address)).length;
    // Ben's order passes, as the limit on orders is counted apart for him. All eleven orders name
    // the same customer address, which gets ten mails and no more, while the store hears of all
    // eleven.
    expect([mailed(CUSTOMER.email), mailed('seller@example.org')]).toEqual([10, 11]);
  });
});
