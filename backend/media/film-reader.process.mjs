/** Reads films and sounds in a process of its own: their tables may list millions of moments, each of which takes memory. */
import {
  ALL_FORMATS,
  Conversion,
  CustomSource,
  FilePathTarget,
  Input,
  Mp4OutputFormat,
  Output,
  WebMOutputFormat,
} from 'mediabunny';
import { open } from 'node:fs/promises';

/** In bytes: neither a table nor a single picture of a film is longer. */
const LONGEST_PART = 64 * 1024 ** 2;

process.on('message', ({ path, completed, most }) => {
  reading(path, (input) => (completed ? complete(input, completed, most) : measure(input))).then(
    (result) => process.send({ result }),
    (error) => process.send({ error: String(error) }),
  );
});

async function reading(path, work) {
  const file = await open(path);
  const read = async (start, end) => {
    if (end - start > LONGEST_PART) throw new Error('A part of this film is too long');
    const { buffer, bytesRead } = await file.read(new Uint8Array(end - start), 0, end - start, start);
    if (bytesRead < end - start) throw new Error('This film ends too early');
    return buffer;
  };
  const getSize = async () => (await file.stat()).size;
  const input = new Input({ source: new CustomSource({ getSize, read, prefetchProfile: 'fileSystem' }), formats: ALL_FORMATS });
  try {
    return await work(input);
  } finally {
    input.dispose();
    await file.close();
  }
}

async function measure(input) {
  const track = await input.getPrimaryVideoTrack();
  const size = track ? { width: await track.getDisplayWidth(), height: await track.getDisplayHeight() } : {};
  return { ...size, duration: await input.computeDuration() };
}

/** Copies sound and pictures as they are. Answers the kind of file. */
async function complete(input, path, most) {
  const isWebm = (await input.getMimeType()).includes('webm');
  const target = new FilePathTarget(path);
  // A file can list the same part again and again. Such a film stays as it is.
  target.on('write', ({ end }) => end > most && process.exit());
  const output = new Output({ format: isWebm ? new WebMOutputFormat() : new Mp4OutputFormat(), target });
  await (await Conversion.init({ input, output })).execute();
  return isWebm ? 'webm' : 'mp4';
}
