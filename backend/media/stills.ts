/**
 * The still of a video. A browser takes it, since it plays every format that people upload; without one on this machine
 * the still is a plain picture of a film.
 */
import { randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { rename, writeFile } from 'node:fs/promises';
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Browser } from 'playwright';
import { OwnBrowsers } from '../work/own-browsers';
import type { StoredFile } from './file-store';
import type { MadeFiles } from './made-files';

const FILM = `<svg xmlns="http://www.w3.org/2000/svg" width="640" height="360"><rect width="640" height="360" fill="#2f3a56"/>
<circle cx="320" cy="180" r="56" fill="#fff" opacity=".16"/><path d="M302 150v60l50-30z" fill="#fff"/></svg>`;

const browsers = new OwnBrowsers(2);
/** A damaged film never shows a frame. */
const PATIENCE_MS = 10_000;
/** The last second that a still can show: whoever wants to see more plays the film. */
const LAST_SECOND = 60;

/** The path of a JPEG, or a drawing in place of the film. */
export async function stillOf(files: MadeFiles, video: StoredFile, startAt = 1): Promise<string | Buffer> {
  const second = Math.min(Math.round(startAt), LAST_SECOND);
  const path = files.pathFor([video.path, second], 'jpg');
  const take = async (browser: Browser): Promise<void> => {
    // Somebody else may have asked for the same.
    if (!existsSync(path)) await files.make(path, () => takeStill(browser, video.path, second, path));
  };
  if (!(await files.has(path))) await browsers.run(PATIENCE_MS, take).catch(() => undefined);
  return existsSync(path) ? path : Buffer.from(FILM);
}

async function takeStill(browser: Browser, video: string, second: number, target: string): Promise<void> {
  const page = await browser.newPage();
  try {
    await page.goto(pathToFileURL(resolve(video)).href);
    const size = await page.evaluate<{ width: number; height: number }>(showFrame(second));
    await page.setViewportSize(size);
    const unfinished = `${target}.${randomUUID()}`;
    await writeFile(unfinished, await page.screenshot({ type: 'jpeg', quality: 90 }));
    await rename(unfinished, target);
  } finally {
    await page.close();
  }
}

/** Shows one frame of the video in the page in which a browser plays it. It is a text, so that no compiler adds to it. */
const showFrame = (second: number) => `(async () => {
  const video = document.querySelector('video');
  const until = (event) => new Promise((done) => video.addEventListener(event, done, { once: true }));
  if (video.readyState < 2) await until('loadeddata');
  video.pause();
  video.controls = false;
  const sought = until('seeked');
  video.currentTime = Math.min(${second}, Number.isFinite(video.duration) ? video.duration / 2 : 0);
  await sought;
  video.style.cssText = 'position:fixed;inset:0;width:100vw;height:100vh;max-width:none;max-height:none';
  const width = Math.min(video.videoWidth, 1280);
  return { width, height: Math.round((width / video.videoWidth) * video.videoHeight) };
})()`;
