/*
 * Runs the directions sheet from opening to choice, once as a web page and once as a native iOS
 * app. Each test starts the request, waits for the buttons that the mounted controller renders,
 * clicks one, and then checks both the resolved choice and what was opened. The end of the sheet
 * is awaited before the page is cleared.
 */
import { nativeBridge } from '@core/platform/native-bridge';
import { runtime } from '@core/platform/runtime';
import { html } from 'lit';
import { mount, unmountAll } from '../../testing/mount';
import { showDirectionsActionSheet } from './directions';
import './zux-action-sheet-controller';

/**
 * The address contains spaces, "&" and "#", which would cut the query short if they were not
 * encoded. As it is given, the coordinates are not used.
 */
const ask = () => showDirectionsActionSheet(48.85, 2.35, 'Paris Opéra', '1 Rue A & B #2');
const rows = (): Promise<HTMLElement[]> =>
  vi.waitFor(() => {
    const found = document.querySelector('zux-action-sheet')?.shadowRoot?.querySelectorAll<HTMLElement>('button.action');
    // Throwing makes `waitFor` try again until the sheet has rendered its buttons.
    if (!found?.length) throw new Error('No sheet');
    return [...found];
  });

beforeEach(async () => {
  await mount(html`
    <zux-action-sheet-controller></zux-action-sheet-controller>
  `);
});
afterEach(async () => {
  // A sheet that is still closing would lose its controller, and the next test could find its old
  // buttons.
  await vi.waitFor(() => expect(document.querySelector('zux-action-sheet')).toBeNull());
  Object.assign(runtime, { native: false, os: 'web' });
  vi.restoreAllMocks();
  unmountAll();
});

it('leads the way on a web page, whatever stands in the address', async () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  // Not awaited here, since the promise settles only after a button is clicked.
  const choice = ask();
  const options = await rows();
  expect(options.map(({ textContent }) => textContent.trim())).toEqual(['USEGOOGLEMAPS', 'USECITYMAPPER', 'COPYADDRESS']);
  options[1].click();
  expect(await choice).toBe('citymapper');
  const { searchParams, search } = new URL(String(open.mock.calls[0][0]));
  expect(Object.fromEntries(searchParams)).toEqual({ endname: 'Paris Opéra', endaddress: '1 Rue A & B #2' });
  // `searchParams` reads "+" and "%20" both as a space, so only the raw query shows that the
  // spaces were written as "%20".
  expect(search).not.toContain('+');
});

it('offers the apps that the phone has', async () => {
  Object.assign(runtime, { native: true, os: 'ios' });
  const navigate = vi.spyOn(nativeBridge().directions, 'navigate').mockResolvedValue();
  const choice = ask();
  const options = await rows();
  expect(options.map(({ textContent }) => textContent.trim())).toEqual(['USEAPPLEMAPS', 'USEGOOGLEMAPS', 'COPYADDRESS']);
  options[0].click();
  expect(await choice).toBe('applemaps');
  // The choice resolves before `navigate` is called, because the handler first asks again whether
  // the app is there.
  await vi.waitFor(() => expect(navigate).toHaveBeenCalledWith('1 Rue A & B #2', 'applemaps'));
});
