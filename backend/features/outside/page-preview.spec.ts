/*
 * Checks the title and picture read from small pieces of HTML, then that the backend gives no
 * preview of an address in a private network.
 */
import { startTestBackend } from '../../testing/test-backend';
import { previewOf } from './page-preview';

const AT = 'https://shop.example/spring/';

// The picture's relative address is resolved against the page: "../a.png" from "/spring/" gives
// "/a.png". A script address is dropped, and without a title the page's address takes its place.
it.each([
  ['<title>Spring &amp; summer</title>', { title: 'Spring & summer' }],
  [
    `<meta content='A "new" shelf' property="og:title"><title>x</title><meta property=og:image content=../a.png>`,
    { title: 'A "new" shelf', image: 'https://shop.example/a.png' },
  ],
  ['<meta property="og:image" content="javascript:alert(1)">', { title: AT }],
])('reads of %s what the page says of itself', (page, expected) => {
  expect(previewOf(page, AT)).toEqual({ url: AT, ...expected });
});

it('shows nothing that stands within this house', async () => {
  const backend = await startTestBackend();
  const link = 'http://10.0.0.1/secret';
  const { body } = await backend.call('seller', 'POST', '/api/businesslogic/getLinkPreview', { params: { link } });
  expect(body.data).toEqual({ url: link, title: link, error: true });
  await backend.stop();
});
