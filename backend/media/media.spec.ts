/*
 * Starts a real backend on a temporary data directory and checks over HTTP what becomes of
 * uploaded files: their address, size, converted forms, parts and access. The base address and the
 * session token are set once before the checks, and `upload` relies on both. An upload answers an
 * address, whose segments or ending the checks then change to ask for other forms. Checks that
 * alter shared state, such as the process runner or the tenant's record, put it back themselves.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import sharp from 'sharp';
import type { Backend } from '../backend';
import { createBackend } from '../start/server';
import { Refusal } from '../http/errors';
import { OwnProcesses } from '../work/own-processes';
import { readSettings } from '../settings';
import { EVERY_COMPANY } from '../database/companies';

const dataDir = mkdtempSync(join(tmpdir(), 'media-'));
let backend: Backend;
let base: string;
let token: string;

beforeAll(async () => {
  backend = await createBackend({ ...readSettings({ DATA_DIR: dataDir }, []), logLevel: 'silent' });
  base = await backend.app.listen({ port: 0 });
  const login = await post('/auth/login', JSON.stringify({ username: 'store@marigold.example', password: 'marigold-demo' }), {
    'content-type': 'application/json',
  });
  token = ((await login.json()) as { token: string }).token;
});
afterAll(async () => {
  await backend.app.close();
  rmSync(dataDir, { recursive: true });
});

const post = (path: string, body: BodyInit, headers: Record<string, string> = {}) =>
  fetch(`${base}${path}`, { method: 'POST', body, headers });

async function upload(content: Buffer | string, name: string) {
  const form = new FormData();
  form.append('tags', '["somebody"]');
  form.append('undefined', new Blob([content as BlobPart]), name);
  const answer = await post('/upload', form, { authorization: `Bearer ${token}` });
  return { status: answer.status, ...((await answer.json()) as { url: string; cloudinary: object; error?: { name: string } }) };
}

/** A picture whose left half is red and whose right half is blue. */
const halves = () =>
  sharp({ create: { width: 400, height: 200, channels: 3, background: '#ff0000' } })
    .composite([{ input: { create: { width: 200, height: 200, channels: 3, background: '#0000ff' } }, left: 200, top: 0 }])
    .png()
    .toBuffer();

/**
 * Builds a WAV of silence with 8000 samples a second, one channel and one byte per sample: two
 * seconds are 16000 bytes after a header of 44, so 16044 in all.
 */
function wave(seconds: number): Buffer {
  const bytes = 8000 * seconds;
  const header = Buffer.alloc(44);
  header.write('RIFF    WAVEfmt ');
  header.writeUInt32LE(36 + bytes, 4);
  for (const [at, value] of [[16, 16], [24, 8000], [28, 8000], [40, bytes]] as const) header.writeUInt32LE(value, at); // prettier-ignore
  for (const [at, value] of [[20, 1], [22, 1], [32, 1], [34, 8]] as const) header.writeUInt16LE(value, at); // prettier-ignore
  header.write('data', 36);
  return Buffer.concat([header, Buffer.alloc(bytes, 128)]);
}

describe('pictures', () => {
  it('come in the size, crop and format that their address asks for', async () => {
    const { url, cloudinary } = await upload(await halves(), 'halves.png');
    expect(cloudinary).toEqual({ width: 400, height: 200 });
    expect(url).toMatch(`${base}/cloudinary/`);

    // A missing height keeps the proportions, so 400 × 200 becomes 100 × 50; with both sides, fill
    // and pad give the full square while fit stays inside it. A width of 100000 is capped at 4096,
    // and the limit of 4096 × 2048 pixels then leaves 2048 for the height.
    const cases: [segments: string, ending: string, expected: [width: number, height: number, format: string]][] = [
      ['w_100', 'png', [100, 50, 'png']],
      ['w_100,h_100,c_fill,q_auto:best', 'png', [100, 100, 'png']],
      ['w_100,h_100,c_fit', 'png', [100, 50, 'png']],
      ['w_100,h_100,c_pad,f_jpg', 'jpg', [100, 100, 'jpeg']],
      ['w_100,c_fill,f_auto', 'png', [100, 50, 'webp']],
      ['w_100000', 'png', [4096, 2048, 'png']],
    ];
    for (const [segments, ending, expected] of cases) {
      const address = url.replace('upload/', `upload/${segments}/`).replace(/png$/, ending);
      // This header matters to the row with `f_auto`, which gets WebP although its address ends in
      // png.
      const answer = await fetch(address, { headers: { accept: 'image/webp,*/*' } });
      const { width, height, format } = await sharp(await answer.arrayBuffer()).metadata();
      expect([segments, width, height, format]).toEqual([segments, ...expected]);
    }
  });

  it('carry the drawing of their annotation before they are cropped', async () => {
    const photo = await upload(await halves(), 'photo.png');
    const marks = `<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20"><rect width="20" height="20" fill="#00ff00"/></svg>`;
    const drawing = await upload(marks, 'marks.svg');
    const id = /([^/]+)\.svg$/.exec(drawing.url)![1];
    // The photo shrinks to 200 × 100, the marks are stretched over it, and the crop keeps its
    // middle 100 columns: 50 green ones, then 50 blue ones where the marks are transparent.
    const address = photo.url.replace('upload/', `upload/w_100,h_100,c_fill/l_${id},w_1.0,h_1.0,fl_relative,c_fill/`);
    const { data } = await sharp(await (await fetch(address)).arrayBuffer())
      .removeAlpha()
      .raw()
      .toBuffer({ resolveWithObject: true });
    expect([...data.subarray(0, 3)]).toEqual([0, 255, 0]);
    // With three bytes a pixel and 100 pixels a row, bytes 297 to 299 are the last pixel of the
    // first row.
    expect([...data.subarray(297, 300)]).toEqual([0, 0, 255]);
  });

  it('are JPEGs when they arrive as iPhones keep them: upright, with their date, and also as they were sent', async () => {
    // Two pictures are in the file, and the second is the photo. The file and the notes of its camera both say how to turn it.
    const sent = readFileSync(join(import.meta.dirname, 'photo.fixture.heic'));
    const { url, cloudinary } = await upload(sent, 'IMG_0001.JPG');
    expect(cloudinary).toEqual({ width: 64, height: 96 });
    expect(url).toMatch(/\.jpg$/);
    const shown = Buffer.from(await (await fetch(url)).arrayBuffer());
    expect(shown.toString('latin1')).toContain('2026:05:04 10:11:12');
    const { data, info } = await sharp(shown).autoOrient().raw().toBuffer({ resolveWithObject: true });
    // Names the channels above 128 instead of comparing exact values, because JPEG changes colours
    // slightly. Yellow reads as red+green.
    const colourAt = (x: number, y: number) => {
      const [red = 0, green = 0, blue = 0] = data.subarray((y * info.width + x) * 3);
      return [red > 128 && 'red', green > 128 && 'green', blue > 128 && 'blue'].filter(Boolean).join('+');
    };
    // The points lie 9 pixels inside the corners of 64 × 96, so a wrong turn or a mirrored picture
    // would swap the colours.
    expect([colourAt(9, 9), colourAt(54, 9), colourAt(9, 86), colourAt(54, 86)]).toEqual(['red', 'green', 'blue', 'red+green']);
    expect(Buffer.from(await (await fetch(url.replace(/jpg$/, 'heic'))).arrayBuffer()).equals(sent)).toBe(true);
    // What nobody can read stays as it is, and its address tells so.
    const damaged = await upload(sent.subarray(0, 600), 'photo.heic');
    expect([damaged.status, damaged.cloudinary]).toEqual([200, {}]);
    expect(damaged.url).toMatch(/\.heic$/);
  });

  it('are not called damaged when the server is too busy or full for them, or when they are large scans', async () => {
    // The mock sits on the prototype, so it reaches the instances that the backend created long
    // before, and it would outlast this check if it were not restored.
    const run = vi.spyOn(OwnProcesses.prototype, 'run').mockRejectedValue(new Refusal(429, 'TooManyRequests', 'Too much'));
    const sent = readFileSync(join(import.meta.dirname, 'photo.fixture.heic'));
    const { url } = await upload(sent, 'photo.heic');
    const waiting = await fetch(url);
    // `no-store` keeps caches from holding the refusal, so that the same address can give the
    // picture once there is room.
    expect([waiting.status, waiting.headers.get('cache-control')]).toEqual([503, 'no-store']);
    run.mockRestore();
    const shown = await sharp(await (await fetch(url)).arrayBuffer()).metadata();
    expect([url.split('.').pop(), shown.format]).toEqual(['jpg', 'jpeg']);
    // These are 69,605,736 pixels, above the 64,000,000 at which the converter refuses HEVC
    // pictures; a TIFF with LZW takes the other branch, which has no such limit.
    const scan = await sharp({ create: { width: 7016, height: 9921, channels: 3, background: '#fff' } })
      .tiff({ compression: 'lzw' })
      .toBuffer();
    expect(await upload(scan, 'A3.tif')).toMatchObject({ url: expect.stringMatching(/jpg$/), cloudinary: { width: 7016 } });
  });

  it('do nothing when they are an SVG with a script', async () => {
    const { url } = await upload('<svg xmlns="http://www.w3.org/2000/svg"><script>alert(1)</script></svg>', 'page.html');
    const answer = await fetch(url);
    expect(answer.headers.get('content-type')).toBe('image/svg+xml');
    expect(answer.headers.get('content-security-policy')).toContain('sandbox');
  });
});

it('sends sounds in parts and knows their length', async () => {
  const { url, cloudinary } = await upload(wave(2), 'note.wav');
  expect(cloudinary).toEqual({ duration: 2 });
  const part = async (range: string) => {
    // The ending asks for MP3, but the sound comes as it was kept, so the type stays audio/wav.
    const answer = await fetch(url.replace(/wav$/, 'mp3'), { headers: { range } });
    return [
      answer.status,
      answer.headers.get('content-range'),
      (await answer.arrayBuffer()).byteLength,
      answer.headers.get('content-type'),
    ];
  };
  // Both ends of a range count, so 0-43 is 44 bytes. An open end runs to the last byte, 16043; a
  // bare -10 means the last ten; a start behind the end gives 416 with the full length.
  expect(await part('bytes=0-43')).toEqual([206, 'bytes 0-43/16044', 44, 'audio/wav']);
  expect(await part('bytes=16000-')).toEqual([206, 'bytes 16000-16043/16044', 44, 'audio/wav']);
  expect((await part('bytes=-10')).slice(0, 3)).toEqual([206, 'bytes 16034-16043/16044', 10]);
  expect((await part('bytes=20000-')).slice(0, 2)).toEqual([416, 'bytes */16044']);
});

it('keeps a recorded sound as one, though its form is that of a film', async () => {
  // These 24 bytes are just an opening `ftyp` box with the general brand isom, which films carry
  // too, and no track that would tell sound from film.
  const { url } = await upload(Buffer.from('\0\0\0\x18ftypisom\0\0\x02\0isomiso2', 'latin1'), 'Recording.m4a');
  expect((await fetch(url.replace(/m4a$/, 'wav'))).headers.get('content-type')).toBe('audio/mp4');
});

it('shows a still of a video', async () => {
  const { url, cloudinary } = await upload(readFileSync(join(import.meta.dirname, 'clip.fixture.webm')), 'clip.webm');
  expect(cloudinary).toMatchObject({ width: 160, height: 90 });
  const still = await fetch(url.replace('upload/', 'upload/w_80,so_1/').replace(/webm$/, 'jpg'));
  const { channels } = await sharp(await still.arrayBuffer()).stats();
  expect(channels[0]!.mean).toBeGreaterThan(180);
  expect(channels[1]!.mean).toBeLessThan(60);
});

it('opens the files of a secured tenant with its token only', async () => {
  const { url } = await upload('Secret', 'secret.txt');
  const tenants = backend.database.collection('tenants');
  const [marigold] = tenants.find({ name: 'marigold' }, EVERY_COMPANY);
  await tenants.put([{ ...marigold!, securedDoc: true }]);
  const session = await fetch(`${base}/auth/session`, { headers: { authorization: `Bearer ${token}` } });
  const { data } = (await session.json()) as { data: { cookie: string } };
  // The part before the first semicolon is the bare name=value pair, which fits a query string as
  // well as a Cookie header.
  const own = data.cookie.split(';')[0]!;
  const status = async (address: string, cookie = '') => (await fetch(address, { headers: { cookie } })).status;
  const answers = [
    await status(url),
    await status(`${url}?${own}`),
    await status(url, `a=b; ${own}`),
    await status(url, `__cld_token__=${token}`),
  ];
  // The old record returns before the expectation, so a failure there doesn't leave the tenant
  // secured for later checks.
  await tenants.put([marigold!]);
  expect(answers).toEqual([403, 200, 200, 403]);
});

it('refuses a path as a name, a form without a file and a caller without a session', async () => {
  expect(await upload('x', '../../etc/passwd')).toMatchObject({ status: 400, error: { name: 'ValidationError' } });
  const empty = new FormData();
  empty.append('tags', '[]');
  expect((await post('/upload', empty, { authorization: `Bearer ${token}` })).status).toBe(400);
  // The body stops within the file, without the closing `--x--`, as when a connection breaks off
  // during an upload.
  const cut = '--x\r\nContent-Disposition: form-data; name="file"; filename="a.txt"\r\n\r\nHalf a f';
  const headers = { authorization: `Bearer ${token}`, 'content-type': 'multipart/form-data; boundary=x' };
  expect((await post('/upload', cut, headers)).status).toBe(400);
  // The same form got 400 with a session; without one the answer is 401, so a missing session
  // outweighs the missing file.
  expect((await post('/upload', empty)).status).toBe(401);
});
