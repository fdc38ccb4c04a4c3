/** A request passes through several people in a workflow, and each is notified when it is their turn. */
import type { Page } from 'playwright';
import { cutNetwork, expect, journey, restoreNetwork, untilQuiet, untilTold, writeIn } from './journey';
import { addPhoto } from './missions';

const PLAN = 'Night of the plants';

const formOf = (page: Page) => page.locator('mission-form-page');

async function begin(page: Page): Promise<void> {
  await page
    .locator('mission-detail-page')
    .getByRole('button', { name: /^(Start|Continue)$/ })
    .click();
  await expect(formOf(page)).toBeVisible();
}

/** Opens the request from its notification. That is shown for a few seconds only, so call this before it comes. */
const followCall = (page: Page) => page.locator('zux-toast').getByText('waits for you').click({ timeout: 0 });

async function turnTo(page: Page, ...titles: string[]): Promise<void> {
  for (const title of titles) {
    await formOf(page).getByRole('button', { name: 'Next' }).click();
    await expect(formOf(page).getByText(new RegExp(`\\d\\. ${title}`))).toBeVisible();
  }
}

async function submit(page: Page, button = 'Submit'): Promise<void> {
  await formOf(page).getByRole('button', { name: button }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(formOf(page)).toBeHidden();
}

// Four people take part, which takes long.
journey.setTimeout(240_000);
journey('An idea of a store is sent back, prepared by two departments at once, and told by the store', async ({ openClient }) => {
  const open = (name: string) => openClient({ user: `${name}@marigold.example`, device: 'phone', path: 'menu/services' });
  const [seller, manager, region, office] = (await Promise.all(['seller', 'store', 'region', 'office'].map(open))) as Page[];
  await seller.getByRole('button', { name: 'Start a process' }).click();
  await seller.locator('zux-ion-modal').last().getByText('Event in the store').click();
  await writeIn(formOf(seller).getByRole('textbox', { name: 'What do you plan?' }), PLAN);
  await formOf(seller).locator('zux-form-date-time').click();
  await seller.locator('zux-calendar').last().getByText('20', { exact: true }).click();
  const isToDecide = followCall(manager);
  await submit(seller);
  const own = seller.locator('app-process-page .entry', { hasText: PLAN });
  await expect(own.filter({ hasText: 'A manager decides' })).toBeVisible();

  await isToDecide;
  await begin(manager);
  await turnTo(manager, 'Decision');
  await formOf(manager).getByRole('option', { name: 'Not yet' }).click();
  await formOf(manager).getByRole('button', { name: 'Decide' }).click();
  await manager.getByText('Send back').click();
  await formOf(manager).getByRole('button', { name: 'Confirm' }).click();
  const reason = manager.locator('zux-form-workflow-dialog');
  await writeIn(reason.getByRole('textbox'), 'We count the stock on that day.');
  const isBack = followCall(seller);
  await reason.getByRole('button', { name: 'Send back' }).click();
  await manager.getByRole('button', { name: 'OK' }).click();

  await isBack;
  await expect(seller.getByText('We count the stock on that day.')).toBeVisible();
  await begin(seller);
  await submit(seller);

  await manager.getByRole('tab', { name: 'My tasks' }).click();
  await manager.locator('app-process-page .entry', { hasText: PLAN }).click();
  await begin(manager);
  await turnTo(manager, 'Decision');
  await formOf(manager).getByRole('option', { name: 'Yes' }).click();
  const areToPrepare = [region, office].map(followCall);
  await submit(manager, 'Confirm');

  // Both open the request before either of them is done, so head office does not see the page of the region yet.
  await Promise.all(areToPrepare);
  await Promise.all([begin(region), begin(office)]);
  await Promise.all([turnTo(region, 'Decision', 'People'), turnTo(office, 'Decision', 'Posters')]);
  await formOf(office).getByRole('option', { name: 'Ten small ones' }).click();
  await Promise.all([submit(region), submit(office)]);

  await seller.reload();
  await own.filter({ hasText: 'The store tells how it was' }).click();
  await begin(seller);
  await turnTo(seller, 'Decision', 'Posters', 'Afterwards');
  await addPhoto(seller);
  await submit(seller);
  await expect(own).toBeHidden();
  await seller.getByRole('tab', { name: 'History' }).click();
  await expect(own).toBeVisible();
});

journey('A request is kept as a draft, opened again and sent', async ({ openClient }) => {
  const page = await openClient({ edition: 'quelm', user: 'seller@quill.example', path: 'menu/service' });
  const entry = page.locator('app-process-page').getByText(`Event in the store - ${PLAN}`);
  await page.getByRole('button', { name: 'Start a process' }).click();
  await page.locator('zux-ion-modal').last().getByText('Event in the store').click();
  await writeIn(formOf(page).getByRole('textbox', { name: 'What do you plan?' }), PLAN);
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(formOf(page)).toBeHidden();

  await page.getByRole('tab', { name: 'Draft' }).click();
  await entry.click();
  await expect(formOf(page).getByRole('textbox', { name: 'What do you plan?' })).toHaveValue(PLAN);
  await formOf(page).locator('zux-form-date-time').click();
  await page.locator('zux-calendar').last().getByText('20', { exact: true }).click();
  await submit(page);
  await expect(entry).toBeHidden();
  await page.getByRole('tab', { name: 'My requests' }).click();
  await expect(entry).toBeVisible();
});

journey('An answer that comes too late undoes nothing, and its author learns of it', async ({ openClient }) => {
  const open = () => openClient({ edition: 'quelm', user: 'store@quill.example', device: 'phone', path: 'menu/services' });
  const [phone, other] = [await open(), await open()];
  const waiting = (page: Page, step: string) =>
    page.locator('app-process-page .entry', { hasText: 'Days off' }).filter({ hasText: step });
  for (const page of [phone, other]) {
    await page.getByRole('tab', { name: 'My tasks' }).click();
    await waiting(page, 'A manager answers').first().click();
    await begin(page);
    await turnTo(page, 'Answer');
    await formOf(page)
      .getByRole('option', { name: page === phone ? 'No' : 'Yes' })
      .click();
  }
  await untilQuiet(phone);
  await cutNetwork(phone);
  await formOf(phone).getByRole('button', { name: 'Confirm' }).click();
  await phone.getByRole('button', { name: 'Yes' }).click();
  await expect(phone.getByText('1 entry will be sent')).toBeVisible();
  await submit(other, 'Confirm');
  await restoreNetwork(phone);
  await expect(phone.getByText('Somebody else has done this step')).toBeVisible({ timeout: 20_000 });
  await other.reload();
  await other.getByRole('tab', { name: 'My tasks' }).click();
  await waiting(other, 'Head office plans').first().click();
  await expect(other.locator('mission-detail-page').getByText('Yes', { exact: true })).toBeVisible();
});

const buttonOf = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/** Creates a process with one question, and leaves its form open in the form creator. */
async function design(office: Page, title: string, question: string, setting?: string): Promise<void> {
  const dialog = office.locator('zux-ion-modal').last();
  await buttonOf(office, 'Create').click();
  await writeIn(dialog.getByRole('textbox', { name: 'Title' }), title);
  if (setting) {
    await buttonOf(office, 'Seldom needed').click();
    await dialog.getByText(setting).click();
  }
  await buttonOf(office, 'Save').click();
  await office.getByText('Design its form first').click();
  const creator = office.locator('zux-form-creator');
  await creator.locator('.category-block-selection', { hasText: 'Text' }).first().getByRole('button').click();
  await writeIn(creator.getByRole('textbox', { name: 'Title' }), question);
}

async function activate(office: Page): Promise<void> {
  await untilTold(office, 'saved', () => buttonOf(office, 'Save').click());
  await buttonOf(office, 'Close').click();
  await untilTold(office, 'people can begin it now', () => buttonOf(office, 'Activate').click());
}

async function answer(page: Page, title: string, question: string, text: string): Promise<void> {
  await page.getByRole('button', { name: 'Start a process' }).click();
  await page.locator('zux-ion-modal').last().getByText(title).click();
  await writeIn(formOf(page).getByRole('textbox', { name: question }), text);
}

journey('Head office makes a process, and a store begins it', async ({ openClient }) => {
  const title = 'A broken lamp';
  const office = await openClient({ edition: 'quelm', user: 'office@quill.example', path: 'menu/campaigns' });
  const dialog = office.locator('zux-ion-modal').last();
  await design(office, title, 'Which one?');
  await office.locator('zux-form-creator nav').getByRole('button', { name: 'With steps' }).click();
  const steps = office.locator('zux-workflow');
  await steps.getByText('Use steps').click();
  await steps.getByText('Begin').click();
  for (const [step, who] of [['Somebody asks'], ['It shines again', 'Whoever published or requested it']] as const) {
    await steps.getByRole('button', { name: 'Add a step' }).last().click();
    await office.getByText('Add a step', { exact: true }).last().click();
    await writeIn(dialog.getByRole('textbox', { name: 'Title' }), step);
    if (who) await dialog.getByText(who).click();
    await dialog.getByRole('button', { name: 'Save' }).click();
    await expect(steps.getByText(step)).toBeVisible();
  }
  await activate(office);

  const seller = await openClient({ edition: 'quelm', user: 'seller@quill.example', device: 'phone', path: 'menu/services' });
  await answer(seller, title, 'Which one?', 'At the door');
  await submit(seller, 'Confirm');
  await expect(
    seller.locator('app-process-page .entry', { hasText: title }).filter({ hasText: 'It shines again' }),
  ).toBeVisible();
});

journey('A process without steps asks its questions, and whoever made it hears of the answers', async ({ openClient }) => {
  const title = 'Holiday swap';
  const office = await openClient({ edition: 'quelm', user: 'office@quill.example', path: 'menu/campaigns' });
  await design(office, title, 'With whom?', 'No store is needed');
  await activate(office);

  const seller = await openClient({ edition: 'quelm', user: 'seller@quill.example', device: 'phone', path: 'menu/services' });
  await answer(seller, title, 'With whom?', 'Camille');
  await untilTold(office, `sent the request "${title}"`, () => submit(seller));
  await office.getByRole('button', { name: 'My processes' }).click();
  await office.getByRole('tab', { name: 'My tasks' }).click();
  await office.locator('app-process-page').getByRole('row', { name: title }).click();
  await expect(office.locator('mission-detail-page').getByText('Camille')).toBeVisible();
});
