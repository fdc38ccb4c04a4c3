/** Head office translates a campaign while stores are working on it: only its texts may change. */
import { readFileSync } from 'node:fs';
import type { Page } from 'playwright';
import type { EntityBase } from '../src/contract/wire';
import type { RunningBackend } from './backend';
import { campaignRow, chooseFor, openCampaigns } from './campaigns';
import { expect, journey, speak, untilQuiet, writeIn } from './journey';
import { formOf, openMission, submit } from './missions';
import { onThisMachine } from './offline';
import { deleteTranslations, translate } from './translating';

const CAMPAIGN = 'Price labels, aisle 4';
const QUESTION = 'Does every product have its label?';

/** Gives the form two choices with points, a question that depends on one of them, and a formula with two numbers. */
function designed(form: EntityBase): object {
  const slides = form['slides'] as { items: EntityBase[] }[];
  const choice = slides[0]!.items[0]!;
  const { name, type, values } = choice as EntityBase & { name: string; values: string[] };
  const number = (field: string, title: string) => ({ name: field, title, type: 'number' });
  const isNo = { _id: 'is-no', type: 'field', operator: 'in', field: { name, title: QUESTION, type, values }, values: ['No'] };
  const items = [
    choice,
    { name: 'why', title: 'Which ones lack it?', type: 'text', condition: [isNo] },
    number('price', 'Price'),
    number('quantity', 'Quantity'),
    { name: 'total', title: 'Total', type: 'formula', formula: 'Price * Quantity' },
  ];
  const points = { [`${name}Yes`]: 5, [`${name}No`]: 1, [`${name}value`]: { visible: 5 } };
  const order = { title: 'Order', isActive: true, isLive: true, total: 5, selectedFields: [{ name, type, values }], ...points };
  return { slides: [{ ...slides[0], items }], scoring: [order] };
}

const KEY = /%[A-Z\d_]*_[A-Z\d]{9}%/;

/** Checks that the page contains no key in place of a text, neither visibly nor for screen readers. */
async function expectWords(page: Page): Promise<void> {
  const keys = await page.evaluate(() => {
    const found: string[] = [];
    const look = (node: Node): void => {
      const names = node instanceof Element ? [...node.attributes].map(({ value }) => value) : [];
      const said = node instanceof Text ? [node.data] : names;
      found.push(...said.flatMap((text) => text.match(/%[A-Z\d_]*_[A-Z\d]{9}%/g) ?? []));
      if (node instanceof Element && node.shadowRoot) look(node.shadowRoot);
      for (const child of node.childNodes) look(child);
    };
    look(document.body);
    return found;
  });
  expect(keys).toEqual([]);
}

interface Campaign {
  call<Answer>(path: string, body: object): Promise<Answer>;
  form: EntityBase;
  /** How many stores have given this answer to the first question, counted in the stored records. */
  countOf(answer: string): Promise<number>;
}

async function campaignOf(backend: RunningBackend, title: string): Promise<Campaign> {
  const address = onThisMachine(backend.addressOf('tolvarin'));
  const Authorization = `Bearer ${await backend.signIn('office@marigold.example')}`;
  const call = async <Answer>(path: string, body: object): Promise<Answer> => {
    const headers = { Authorization, 'Content-Type': 'application/json' };
    const answer = await fetch(`${address}/api/${path}`, { method: 'POST', headers, body: JSON.stringify(body) });
    return (await answer.json()) as Answer;
  };
  const [form] = await call<EntityBase[]>('missiondescriptions/query', { where: { title } });
  const [page] = form!['slides'] as { items: { name: string }[] }[];
  const countOf = async (answer: string): Promise<number> => {
    const where = { missiondescriptionRef: form!._id, status: 'finished', [`${page!.items[0]!.name}.value`]: answer };
    return (await call<EntityBase[]>('missiondatas/query', { where, fields: ['_id'] })).length;
  };
  return { call, form: form!, countOf };
}

journey(
  'A draft is the same after its campaign was translated, also without a network, and scores what it is worth',
  async ({ openClient, backend }) => {
    const { call, form: campaign, countOf } = await campaignOf(backend, CAMPAIGN);
    await call('missiondescriptions/replaceOrCreate', { ...campaign, ...designed(campaign) });
    const before = [await countOf('Yes'), await countOf('No')] as const;

    const seller = await openClient({ device: 'phone', user: 'seller@marigold.example' });
    await openMission(seller, CAMPAIGN);
    const form = formOf(seller);
    await form.getByRole('option', { name: 'No', exact: true }).click();
    await writeIn(form.getByRole('textbox', { name: 'Which ones lack it?' }), 'The jam');
    await writeIn(form.getByRole('spinbutton', { name: 'Price' }), '3');
    await writeIn(form.getByRole('spinbutton', { name: 'Quantity' }), '4');
    await expect(form.getByText('12', { exact: true })).toBeVisible();
    await form.getByRole('button', { name: 'Save a draft' }).click();
    const saved = seller.waitForResponse(/missionSaveRawData/);
    await seller.getByRole('button', { name: 'Yes' }).click();
    await saved;

    await translate(await openClient({ user: 'office@marigold.example' }), CAMPAIGN);
    // The phone loads the translations at its next start, and then starts once more without a network. The mission that was
    // open opens again each time.
    const begin = async (network: 'none' | 'wifi', language: string): Promise<void> => {
      await speak(backend, await backend.signIn('seller@marigold.example'), language);
      await seller.evaluate((type) => window.playedPhone.set({ network: type }), network);
      await seller.evaluate((code) => localStorage.setItem('language', JSON.stringify(code)), language);
      await seller.reload();
      await expect(form.getByRole('spinbutton')).toHaveCount(2);
    };
    await begin('wifi', 'fr');
    await untilQuiet(seller);
    await begin('none', 'fr');
    await expect(form.getByText(`[fr] ${QUESTION}`)).toBeVisible();
    await expect(form.getByRole('option', { name: 'Non', selected: true })).toBeVisible();
    await expect(form.getByRole('textbox', { name: '[fr] Which ones lack it?' })).toHaveValue('The jam');
    await expectWords(seller);
    await begin('wifi', 'en');
    await writeIn(form.getByRole('spinbutton', { name: 'Quantity' }), '5');
    await expect(form.getByText('15', { exact: true })).toBeVisible();
    await submit(seller);
    await seller.getByRole('button', { name: 'OK' }).click();

    expect([await countOf('Yes'), await countOf('No')]).toEqual([before[0], before[1] + 1]);
    const sent = { where: { descriptionRef: campaign._id, status: 'finished' }, order: ['finishedDate DESC'], limit: 1 };
    expect(await call('missions/query', sent)).toMatchObject([{ score: { value: 1 } }]);
  },
);

journey(
  'Head office finds a translated campaign, takes its answers away and its translations back, and reads words alone',
  async ({ openClient, backend }) => {
    const title = 'Winter window display';
    const { call, form, countOf } = await campaignOf(backend, title);
    const count = async () => [await countOf('Yes'), await countOf('Partly'), await countOf('No')];
    const before = await count();
    const office = await openClient({ user: 'office@marigold.example' });
    await openCampaigns(office);
    await writeIn(office.locator('campaigns-page').getByRole('textbox', { name: 'Search' }), 'window disp');
    await campaignRow(office, title).click();
    await office.getByRole('tab', { name: 'History' }).click();
    await office.getByRole('button', { name: 'Export' }).click();
    const exported = office.waitForEvent('download');
    await office.getByText('CSV', { exact: true }).click();
    await office.getByRole('button', { name: 'Yes' }).click();
    const sheet = readFileSync(await (await exported).path(), 'utf8');
    expect(sheet).toContain('Is the window display installed?');
    expect(sheet.match(/[;,]Partly[;,]/g)).toHaveLength(before[1]!);
    expect(sheet).not.toMatch(KEY);
    await expectWords(office);
    await call('businesslogic/sendMissionReminders', { descriptionRef: form._id, mode: 'all' });
    const outbox = await (await fetch(`${onThisMachine(backend.addressOf('tolvarin'))}/outbox/items`)).text();
    expect(outbox).toContain(title);
    expect(outbox).not.toMatch(KEY);

    await openCampaigns(office);
    await chooseFor(office, title, 'Design the form');
    await office.getByRole('button', { name: 'Translations', exact: true }).click();
    await deleteTranslations(office);
    expect(await count()).toEqual(before);
    expect(before.every((number) => number > 0)).toBe(true);
  },
);
