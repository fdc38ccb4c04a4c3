import { once } from 'node:events';
import { type IncomingMessage, createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { type TestBackend, startTestBackend } from '../../testing/test-backend';

const BASE = '/external/cloudrecognition/';
const PHOTO = 'http://localhost:4200/cloudinary/garden/upload/drawn-product-jar-3aa76d.jpg';

describe('the service that learns products', () => {
  let backend: TestBackend;
  beforeAll(async () => {
    backend = await startTestBackend();
  });
  afterAll(() => backend.stop());

  const ask = async (who: Parameters<TestBackend['call']>[0], request: string, body?: object) => {
    const [method = '', path = ''] = request.split(' ');
    return backend.call(who, method, BASE + path, body, { host: 'localhost:4200' });
  };
  const make = async (kind = 'targetCollection'): Promise<string> =>
    (await ask('admin', `POST ${kind}`, { name: 'Jars' })).body.id as string;
  const ended = async (path: string) => {
    for (;;) {
      const { body } = await ask('admin', `GET ${path}`);
      if (body.status !== 'RUNNING') return body;
      await new Promise((resolve) => setTimeout(resolve, 200));
    }
  };

  it('learns a picture, refuses one that is too small, and makes the file for phones', async () => {
    const id = await make();
    const add = (name: string, imageUrl: string) => ask('admin', `POST targetCollection/${id}/targets`, [{ name, imageUrl }]);
    const small = `<svg xmlns="http://www.w3.org/2000/svg" width="100" height="100"><path d="M0 0h9v9z"/></svg>`;
    const { body: file } = await backend.call(
      'admin',
      'POST',
      '/upload',
      Buffer.from(`--x\r\ncontent-disposition: form-data; name="file"; filename="a.svg"\r\n\r\n${small}\r\n--x--\r\n`),
      { 'content-type': 'multipart/form-data; boundary=x', host: 'localhost:4200' },
    );
    const works = await Promise.all([add('jar', PHOTO), add('dot', file.url as string)]);
    const [jar, dot] = await Promise.all(
      works.map(({ body }) => ended(`targetCollection/${id}/generation/targets/${body.generationId as string}`)),
    );
    expect(jar.payload[0].target).toMatchObject({ rating: 2 });
    expect(dot.payload[0]).toMatchObject({ error: { message: expect.stringContaining('too small') } });

    const { headers } = await ask('admin', `POST targetCollection/${id}/generation/wtc`, {});
    const generation = String(headers['location']).split('/').pop();
    const { payload } = await ended(`targetCollection/${id}/generation/targets/${generation}`);
    const made = await backend.call(null, 'GET', new URL(payload.url as string).pathname);
    expect(made.body).toEqual({ mode: 'image', targets: [{ name: 'jar', image: 'drawn-product-jar-3aa76d.jpg' }] });
  }, 20_000);

  it('hears administrators alone, each about the sets of the own company', async () => {
    const id = await make('objectTargetCollection');
    // Somebody makes a record of his own that names the set of another company: that opens nothing.
    await backend.fill({ arexperience: [{ _id: 'guessed', _tenantRef: 'paper', tcId: id }] });
    const status = async (...request: Parameters<typeof ask>): Promise<number> => (await ask(...request)).status;
    expect([
      await status('seller', 'POST targetCollection', { name: 'Mine' }),
      await status('manager', `DELETE objectTargetCollection/${id}`),
      await status('stranger', `GET objectTargetCollection/${id}/target`),
      await status('stranger', `PUT objectTargetCollection/${id}`, { name: 'Mine' }),
      await status('stranger', `DELETE objectTargetCollection/${id}`),
      await status('admin', `GET objectTargetCollection/${id}`),
      await status('admin', 'GET account'),
      await status('admin', `POST objectTargetCollection/${id}/target`, { resource: { uri: ['http://elsewhere.test/a.jpg'] } }),
      await status('admin', `GET objectTargetCollection/${id}/target`),
    ]).toEqual([403, 403, 404, 404, 404, 404, 404, 400, 200]);
  });
});

it('sends the key, and photos that open for a while, to a service outside', async () => {
  const heard: { request: IncomingMessage; body: string }[] = [];
  const service = createServer((request, reply) => {
    void text(request).then((body) => {
      heard.push({ request, body });
      reply.setHeader('location', '/generation/7').end(JSON.stringify({ id: 7, generationId: 'g' }));
    });
  }).listen(0, 'localhost');
  await once(service, 'listening');
  const { port } = service.address() as AddressInfo;
  const backend = await startTestBackend({ arTargetsUrl: `http://localhost:${port}/cloudrecognition/`, arTargetsKey: 'secret' });
  const call = (path: string, body: object) => backend.call('admin', 'POST', BASE + path, body, { host: 'localhost:4200' });

  const made = await call('targetCollection', { name: 'Jars' });
  const added = await call('targetCollection/7/targets', [{ name: 'jar', imageUrl: PHOTO }]);
  expect([made.body.id, made.headers['location'], added.status]).toEqual([7, '/generation/7', 200]);
  expect(JSON.stringify([made, added])).not.toContain('secret');
  const [, { request, body }] = heard as [unknown, (typeof heard)[0]];
  expect([request.url, request.headers['x-token'], request.headers['x-version'], request.headers.authorization]).toEqual([
    ...['/cloudrecognition/targetCollection/7/targets', 'secret', '3', undefined],
  ]);
  const [{ imageUrl }] = JSON.parse(body) as [{ imageUrl: string }];
  expect(imageUrl.split('?')[0]).toBe(PHOTO);
  const claims = JSON.parse(Buffer.from(imageUrl.split('.')[2]!, 'base64url').toString()) as { iat: number; exp: number };
  expect(claims.exp - claims.iat).toBe(600);
  service.close();
  await backend.stop();
});
