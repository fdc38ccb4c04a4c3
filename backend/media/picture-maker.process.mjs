/** Draws pictures in a process of its own: a drawing of a few lines can mean hours of work. */
import { randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { rename } from 'node:fs/promises';
import sharp from 'sharp';

/** How hard each format tries to make the file shorter: by default some take ten times as long. */
const EFFORT = { avif: 0, gif: 1, png: 5, webp: 2 };
/** The longest side of what is drawn of shapes: larger pictures are made of that, since each further pixel takes longer than the one before. */
const LONGEST_DRAWN = 2048;

process.on('message', (work) => {
  const done = 'measured' in work ? measure(work.measured) : draw(work);
  done.then(
    (result) => process.send({ result }),
    (error) => process.send({ error: String(error) }),
  );
});

async function measure(path) {
  const { autoOrient } = await sharp(path).metadata();
  return { width: autoOrient.width, height: autoOrient.height };
}

/** Answers false where the picture was there already. */
async function draw({ path, source, box, target, isAnimated, layers, blur }) {
  if (existsSync(path)) return false;
  // Drawings are made of shapes: twice their own size keeps them sharp on every screen.
  let picture = sharp(source, { animated: isAnimated && !layers.length, density: 144 }).autoOrient();
  const isInside = box.fit === 'inside';
  const longest = isInside ? Math.min(box.width, box.height) : Math.max(box.width, box.height);
  if (longest > LONGEST_DRAWN && (await picture.metadata()).format === 'svg') picture = await drawn(picture);
  // No more of it is needed than fills the box.
  if (layers.length)
    picture = await overlaid(picture.resize({ ...box, fit: isInside ? 'inside' : 'outside', withoutEnlargement: true }), layers);
  picture = picture.resize(isAnimated ? { ...box, withoutEnlargement: true } : box);
  if (blur) picture = isAnimated ? picture.blur(blur) : await blurred(picture, blur);
  if (target === 'jpg') picture = picture.flatten({ background: '#fff' });
  const unfinished = `${path}.${randomUUID()}`;
  const format = target === 'jpg' ? 'jpeg' : target;
  const effort = EFFORT[target];
  await picture.toFormat(format, { quality: 82, ...(effort !== undefined && { effort }) }).toFile(unfinished);
  await rename(unfinished, path);
  return true;
}

/** The pixels of a picture, for what is done with it next. */
async function pixelsOf(picture) {
  const { data, info } = await picture.ensureAlpha().raw().toBuffer({ resolveWithObject: true });
  return [data, { raw: info }];
}

/** It is blurred while it is small, which looks the same: each further pixel that runs into others takes much longer. */
async function blurred(picture, blur) {
  const [data, form] = await pixelsOf(picture);
  const { width, height } = form.raw;
  const part = Math.min(1, 2 / blur);
  const small = sharp(data, form)
    .resize(Math.ceil(width * part), Math.ceil(height * part), { fit: 'fill' })
    .blur(blur * part);
  return sharp(...(await pixelsOf(small))).resize(width, height, { fit: 'fill', kernel: 'cubic' });
}

async function drawn(picture) {
  const side = { width: LONGEST_DRAWN, height: LONGEST_DRAWN, fit: 'inside', withoutEnlargement: true };
  return sharp(...(await pixelsOf(picture.resize(side))));
}

/** Lays drawings over the whole picture, before it is cropped. */
async function overlaid(picture, layers) {
  const [data, form] = await pixelsOf(picture);
  const { width, height } = form.raw;
  const inputs = await Promise.all(
    layers.map((layer) => pixelsOf(sharp(layer, { density: 144 }).resize(width, height, { fit: 'fill' }))),
  );
  return sharp(...(await pixelsOf(sharp(data, form).composite(inputs.map(([input, { raw }]) => ({ input, raw }))))));
}
