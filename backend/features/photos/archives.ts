/** Archives of photos that wait to be downloaded. Their names are secrets, and each archive is deleted after a week. */
import { archiveRoutes } from '@contract/photos';
import { randomUUID } from 'node:crypto';
import { mkdir, readdir, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { Backend } from '../../backend';
import { notFound } from '../../http/errors';
import { sendFile } from '../../media/send-file';

const NAME = /^[\da-f-]{36}\.zip$/;
const LIFETIME = 7 * 24 * 60 * 60 * 1000;
const folderOf = ({ settings }: Pick<Backend, 'settings'>): string => join(settings.dataDir, 'archives');

/** The place for a new archive. Archives that are too old are deleted at this occasion. */
export async function newArchive(backend: Pick<Backend, 'settings'>): Promise<{ name: string; path: string }> {
  const folder = folderOf(backend);
  await mkdir(folder, { recursive: true });
  for (const name of await readdir(folder)) if (await isOver(join(folder, name))) await rm(join(folder, name), { force: true });
  const name = `${randomUUID()}.zip`;
  return { name, path: join(folder, name) };
}

export function serveArchives(backend: Backend): void {
  backend.serve(archiveRoutes.archive, async (_, { params, request, reply }) => {
    const name = params['name'] ?? '';
    const path = join(folderOf(backend), name);
    if (!NAME.test(name) || (await isOver(path))) throw notFound('This file is not there any more');
    void reply.headers({ 'content-disposition': 'attachment; filename="photos.zip"', 'cache-control': 'private, no-store' });
    return sendFile(request, reply, path, 'application/zip');
  });
}

const isOver = async (path: string): Promise<boolean> => {
  const { mtimeMs } = await stat(path).catch(() => ({ mtimeMs: 0 }));
  return Date.now() - mtimeMs > LIFETIME;
};
