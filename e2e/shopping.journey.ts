/** A store and its customer shop together during a call. */
import type { Locator, Page } from 'playwright';
import { expect, journey, useCameras, writeIn } from './journey';
import { onThisMachine } from './offline';

useCameras();
// Playing cameras takes long on a busy machine.
journey.setTimeout(240_000);

const button = (page: Page | Locator, name: string) => page.getByRole('button', { name, exact: true });

journey('A customer takes what the store proposes in a call, and pays when it has left', async ({ openClient, backend }) => {
  const address = onThisMachine(backend.addressOf('tolvarin'));
  const ask = async (path: string, where: object) => {
    const headers = {
      Authorization: `Bearer ${await backend.signIn('store@marigold.example')}`,
      'content-type': 'application/json',
    };
    return (await fetch(`${address}/api/${path}/query`, { method: 'POST', headers, body: JSON.stringify({ where }) })).json();
  };
  const [visit] = (await ask('waitlistZuvexaVisits', { state: 'WAITING', callType: 'videocall' })) as [
    { _id: string; name: string; phone: string; locationRef: string },
  ];
  const [store] = (await ask('locations', { _id: visit.locationRef })) as [{ waitlistUrl: string }];
  const { headers: leads } = await fetch(onThisMachine(store.waitlistUrl), { redirect: 'manual' });
  const phone = await openClient({ device: 'phone', path: `/${leads.get('location')!.split('#/')[1]!}` });
  await button(phone, 'I am already registered').click();
  await writeIn(phone.getByLabel('Phone'), visit.phone);
  await button(phone, 'Find').click();
  await expect(button(phone, 'Find')).toHaveCount(0);

  const desk = await openClient({ user: 'store@marigold.example', path: 'menu/waitlist' });
  await desk.getByRole('combobox').first().click();
  await desk.getByText('17 Rue du Docteur Bouchut').click();
  await button(desk, 'Call').first().click();
  await button(phone, 'Join the call').click();
  await button(phone, 'Yes').click();
  await button(desk, 'Catalogue').click();
  const catalogue = desk.locator('app-shopping-catalogue');
  for (const name of ['Cushion, indigo', 'Reading lamp', 'Stoneware mug, clay']) {
    await writeIn(catalogue.getByRole('textbox', { name: 'Search' }), name);
    await catalogue.getByText(name, { exact: true }).click();
    await button(desk, 'Propose to the customer').click();
    await expect(desk.locator('app-product-sheet')).toHaveCount(0);
  }

  const proposals = phone.locator('app-call-proposals article');
  await expect(proposals).toHaveCount(3);
  for (const name of ['Cushion, indigo', 'Reading lamp']) {
    await button(proposals.filter({ hasText: name }), 'View product').click();
    if (name === 'Cushion, indigo') await phone.getByText('60 × 60 cm', { exact: true }).click();
    await button(phone, 'Add to basket').click();
    await expect(phone.locator('app-product-sheet')).toHaveCount(0);
    await expect(proposals.filter({ hasText: name })).toHaveCount(0);
  }
  await phone.getByRole('button', { name: /^Basket/ }).click();
  await desk
    .getByRole('button', { name: /^Basket/ })
    .first()
    .click();
  for (const page of [phone, desk]) await expect(page.locator('app-shopping-basket').getByText('60 × 60 cm')).toBeVisible();

  await button(phone, 'Checkout').click();
  const checkout = phone.locator('app-shopping-checkout');
  const step = (name: string) => checkout.locator('section', { hasText: name });
  const answer = async (answers: Record<string, string>) => {
    for (const [name, text] of Object.entries(answers)) await writeIn(checkout.getByRole('textbox', { name, exact: true }), text);
    await button(checkout, 'Next').click();
  };
  await answer({ 'First name': 'Camille', 'Last name': 'Roux', 'E-mail': 'camille.roux@mail.example' });
  await answer({ Street: 'Rue Mercière', Postcode: '69002', City: 'Lyon' });
  await button(step('Same as shipping address'), 'Next').click();
  // The store ends the call, but the customer can go on ordering.
  await button(desk.locator('app-videocall-page footer'), 'End the call').click();
  await answer({ 'Card number': '4000 0000 0000 0002', 'Valid until (MM/YY)': '12/40', 'Security code': '123' });
  await expect(step('Payment').getByText('This card was refused')).toBeVisible();
  await checkout.getByRole('button', { name: /Payment/ }).click();
  await answer({ 'Card number': '4242 4242 4242 4242', 'Valid until (MM/YY)': '12/40', 'Security code': '123' });
  await checkout.getByText('Express, tomorrow').click();
  // A new shipping address also changes the billing address, and the customer has to choose the shipping method again.
  await checkout.getByRole('button', { name: /Shipping address/ }).click();
  await answer({ Street: 'Rue Neuve' });
  await expect(step('Billing address').getByText('Rue Neuve')).toBeVisible();
  await expect(checkout.getByRole('button', { name: /Place order/ })).toBeDisabled();
  await checkout.getByText('Standard, 3 to 5 days').click();
  await checkout.getByRole('button', { name: /Place order/ }).click();
  await button(phone, 'OK').dblclick();
  await button(phone, 'Got it').click();
  await button(phone.locator('app-shopping-basket'), 'Close').click();
  await expect(phone.getByText('Thank you for your order.')).toBeVisible();

  const [basket] = (await ask('violet', { visitRef: visit._id })) as [
    { basket: { sku: { name: string } }[]; orders: number; transaction: { total: number; lines: { name: string }[] } },
  ];
  expect(basket).toMatchObject({ orders: 1, basket: [{ sku: { name: 'Stoneware mug, clay' } }] });
  expect(basket.transaction.lines.map(({ name }) => name).sort()).toEqual(['Cushion, indigo', 'Reading lamp']);

  // The chat closes with the visit, as nobody in the store would read on.
  await button(phone, 'Chats').click();
  await expect(phone.locator('app-chat-page')).toBeVisible();
  await desk.getByRole('tab', { name: /^Being served/ }).click();
  await desk.getByText(visit.name, { exact: true }).click();
  await button(desk.locator('zux-ion-modal').last(), 'Done').click();
  await expect(phone.locator('app-chat-page')).toHaveCount(0);
});
