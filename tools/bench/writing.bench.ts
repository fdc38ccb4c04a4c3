/** Typing in a new post with the processor of a simple phone: the editor for formatted text, compared with a plain text box. */
import type { Page } from 'playwright';
import type { Compare } from './compare';
import { slowDown } from './page';
import { signedIn } from './signed-in';

const EDITOR = 'zux-form-text-editor iframe';
const WORDS = 'The new window goes up on Monday';
/** Milliseconds between two letters: people do not type faster. */
const BETWEEN_KEYS = 60;

export default async function (compare: Compare): Promise<void> {
  const client = await signedIn('office@marigold.example');
  // Both pages are opened in the same way, one after the other. Only then does the second get its
  // plain box.
  const [formatted, plain] = [await openPost(client.open), await openPost(client.open)];
  await plain.evaluate(`{${USE_PLAIN_BOX}}`);
  // Slowed down only now, so the preparation runs at full speed.
  for (const page of [formatted, plain]) await slowDown(page);
  await compare('A letter in a new post, against one in a plain box', typed(formatted), typed(plain), { atMost: 1.5, rounds: 5 });
  await client.close();
}

async function openPost(open: (path: string) => Promise<Page>): Promise<Page> {
  const page = await open('menu/feeds');
  await page.getByRole('button', { name: 'New post' }).click();
  // The editor lives in an iframe, so its text box appears later than the form around it.
  await page.frameLocator(EDITOR).getByRole('textbox').waitFor();
  return page;
}

/**
 * Runs in the page: gives the form new slides in which only the field `description` loses its
 * language, mentions and link previews. All other fields stay as they are.
 */
const USE_PLAIN_BOX = `
  const form = document.querySelector('zux-ion-modal app-form-dynamic zux-form-dynamic');
  const plainly = { language: undefined, allowMention: false, allowLinkPreview: false };
  const plain = (field) => (field.name === 'description' ? { ...field, ...plainly } : field);
  form.slides = form.slides.map((slide) => ({ ...slide, items: slide.items.map(plain) }));`;

/** Runs in the page: notes the milliseconds from each key until its letter is drawn. */
const TIME_KEYS = `
  const { inputElement } = document
    .querySelector('zux-ion-modal app-form-dynamic zux-form-dynamic')
    .renderRoot.querySelector('[attr-name="f-description"]');
  window.times = [];
  window.onKey ??= () => {
    const start = performance.now();
    requestAnimationFrame(() => setTimeout(() => times.push(performance.now() - start)));
  };
  (inputElement.contentDocument?.body ?? inputElement).addEventListener('keydown', onKey, { capture: true });`;

function typed(page: Page): () => Promise<number> {
  return async () => {
    // The same steps serve both pages: where no editor iframe is found, the field itself holds the
    // text box.
    const isFormatted = (await page.locator(EDITOR).count()) > 0;
    const field = isFormatted ? page.frameLocator(EDITOR) : page.locator('[attr-name="f-description"]');
    await field.getByRole('textbox').click();
    // Each round empties `times` but keeps the same `onKey`. Adding the same listener again has no
    // effect, so a key is not counted twice.
    await page.evaluate(`{${TIME_KEYS}}`);
    await page.keyboard.type(WORDS, { delay: BETWEEN_KEYS });
    // Sorts by number, as the default order compares texts and would put 10 before 9.
    const times = await page.evaluate<number[]>('times.sort((one, other) => one - other)');
    // The median, which a few slow letters hardly move: `WORDS` has 32 characters, so this is the
    // 17th of 32 sorted times.
    return times[WORDS.length >> 1] ?? NaN;
  };
}
