/** Draws pictures in a process of its own: a drawing of a few lines can mean hours of work. */
import { randomUUID } from 'node:crypto';
import { rename } from 'node:fs/promises';
import sharp from 'sharp';

/** How hard each format tries to make the file shorter: by default some take ten times as long. */
const EFFORT = { avif: 0, png: 5, webp: 2 };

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

async function draw({ path, source, box, target, isAnimated, layers, blur }) {
  // Drawings are made of shapes: twice their own size keeps them sharp on every screen.
  let picture = sharp(source, { animated: isAnimated, density: 144 }).autoOrient();
  if (layers.length) picture = await overlaid(picture, layers);
  picture = picture.resize(isAnimated ? { ...box, withoutEnlargement: true } : box);
  if (blur) picture = picture.blur(blur);
  if (target === 'jpg') picture = picture.flatten({ background: '#fff' });
  const unfinished = `${path}.${randomUUID()}`;
  const format = target === 'jpg' ? 'jpeg' : target;
  const effort = EFFORT[target];
  await picture.toFormat(format, { quality: 82, ...(effort !== undefined && { effort }) }).toFile(unfinished);
  await rename(unfinished, path);
}

/** Lays drawings over the whole picture, before it is cropped. */
async function overlaid(picture, layers) {
  const { data, info } = await picture.png().toBuffer({ resolveWithObject: true });
  const inputs = await Promise.all(
    layers.map((layer) => sharp(layer, { density: 144 }).resize(info.width, info.height, { fit: 'fill' }).png().toBuffer()),
  );
  const whole = sharp(data).composite(inputs.map((input) => ({ input })));
  return sharp(await whole.png().toBuffer());
}
