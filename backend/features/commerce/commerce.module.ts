/** Stands in for the service that sells: a catalogue, the baskets of calls, and orders paid with test cards. */
import { commerceRoutes as routes } from '@contract/commerce';
import { hasOneOf, SERVING } from '@contract/permissions';
import { VISITS, type Visit } from '@contract/waitlist';
import type { BackendModule, Caller } from '../../backend';
import { forbidden } from '../../http/errors';
import { readTest } from '../../rights/rights';
import { inTurns } from '../../work/turns';
import { Baskets, basketOf } from './baskets';
import { Carts } from './carts';
import { Catalogue } from './catalogue';

/**
 * Builds one Catalogue, one Baskets and one Carts when the backend starts, and connects them to
 * the routes. Basket routes find their visit through visitOf, which also admits those who serve;
 * creating and submitting a cart go through ownVisit, which does not. The steps in between send
 * only the id of a cart, and Carts compares its visit with the caller's link.
 */
export const commerceModule: BackendModule = {
  name: 'commerce',
  start(backend) {
    const { serve, database } = backend;
    // Baskets and carts share this one, so goods built for a change of the basket also serve the
    // order.
    const catalogue = new Catalogue(database);
    const baskets = new Baskets(backend, catalogue);
    const carts = new Carts(backend, catalogue, baskets);
    /** The visit, for the customer himself and for those who serve him. */
    const visitOf = (caller: Caller, id: unknown): Visit => {
      const visit = database.collection(VISITS).get(String(id)) as Visit | undefined;
      const isOwn = caller.link?.collectionName === VISITS && caller.link.id === id;
      // Whoever came by a link does not count as serving, whatever his roles: he gets the visit of
      // his link and no other.
      const serves = !caller.link && hasOneOf(caller.roles, SERVING);
      // A role is not enough for those who serve: they must also be able to read this very visit.
      // A visit that does not exist gets the same refusal.
      if (!visit || !(isOwn || (serves && readTest(database, caller, VISITS)(visit))))
        throw forbidden('This is the visit of somebody else');
      return visit;
    };
    // Those who serve have no link, so they may change a basket but not order from it. A link to
    // something other than a visit is refused by visitOf.
    const ownVisit = (caller: Caller): Visit => {
      if (!caller.link) throw forbidden('Customers order by themselves');
      return visitOf(caller, caller.link.id);
    };

    serve(routes.getProducts, (body, { caller }) => inTurns(catalogue.find(caller, body)));
    serve(routes.getProductTags, (_, { caller }) => inTurns(catalogue.tags(caller)));
    serve(routes.getProductById, ({ productId }, { caller }) => inTurns(catalogue.product(caller.tenantId, productId)));
    // Reading stores nothing: before the first change, the answer is an empty basket at revision
    // 0.
    serve(routes.getBasket, ({ visitRef }, { caller }) => basketOf(baskets.of(visitOf(caller, visitRef))));
    serve(routes.changeBasket, ({ visitRef, message }, { caller }) => baskets.change(caller, visitOf(caller, visitRef), message));

    // The visit comes from the caller's link and not from the request, so nobody opens a cart for
    // another visit.
    serve(routes.createCart, (_, { caller }) => carts.create(caller, ownVisit(caller)));
    serve(routes.addProductToCart, ({ cartId, skuId, quantity }, { caller }) => carts.add(caller, cartId, skuId, quantity));
    serve(routes.applyCustomerToCart, ({ cartId, customer }, { caller }) => carts.setCustomer(caller, cartId, customer));
    serve(routes.applyShippingAddressToCart, ({ cartId, address }, { caller }) =>
      carts.setShippingAddress(caller, cartId, address),
    );
    serve(routes.applyBillingAddressToCart, ({ cartId, address }, { caller }) =>
      carts.setBillingAddress(caller, cartId, address),
    );
    serve(routes.applyPaymentMethod, ({ cartId, cardId }, { caller }) => carts.setCard(caller, cartId, cardId));
    serve(routes.getShippingMethods, ({ cartId }, { caller, request }) =>
      carts.methods(caller, cartId, request.headers['accept-language']),
    );
    serve(routes.applyShippingMethod, ({ cartId, bagId, shippingMethodId }, { caller }) =>
      carts.setMethod(caller, cartId, bagId, shippingMethodId),
    );
    serve(routes.priceCart, ({ cartId }, { caller }) => carts.price(caller, cartId));
    serve(routes.submitCart, ({ cartId }, { caller }) => carts.submit(caller, ownVisit(caller), cartId));
  },
};
