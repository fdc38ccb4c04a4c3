/**
 * The backups of all tenants on disk. Each tenant gets one twice a day, and one before anything happens that cannot be
 * undone otherwise. They are named as administrators see them: "local_marigold_2026-03-02T093000.000Z.tgz".
 */
import type { EntityBase } from '@contract/wire';
import { mkdir, readdir, rename, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { Backend } from '../../backend';
import { forEach } from '../../work/clocks';
import type { LocalDatabase } from '../../database/database';
import { roomLeft } from '../../work/disk-room';
import type { FileStore } from '../../media/file-store';
import { writeArchive } from './archive-file';
import { atThisMoment, type Progress } from './tenant-records';

export interface Backup {
  name: string;
  tenantId: string;
  madeAt: Date;
  path: string;
}

const CLUSTER = 'local';
const HOUR = 60 * 60 * 1000;
const DUE_AFTER = 12 * HOUR;
/** In milliseconds. */
export const KEPT = 30 * 24 * HOUR;
/** File names have 255 bytes, and a letter has up to four. */
const LONGEST_NAME = 50;
const NAME = /_(\d{4}-\d\d-\d\dT)(\d\d)(\d\d)(\d\d\.\d{3}Z)\.tgz$/;

/** The folder of a tenant's backups: whatever the id is made of, it names a folder here. */
const folderName = (tenantId: string) => encodeURIComponent(tenantId).replaceAll('.', '%2E');

export class Backups {
  private readonly root: string;

  constructor(
    dataDir: string,
    private readonly database: LocalDatabase,
    private readonly files: FileStore,
  ) {
    this.root = join(dataDir, 'backups');
  }

  /** The backups of one tenant or of all, the oldest first. */
  async list(tenantId?: string): Promise<Backup[]> {
    const folders = tenantId === undefined ? await readdir(this.root).catch(() => []) : [folderName(tenantId)];
    const lists = await Promise.all(folders.map((folder) => this.listFolder(folder)));
    return lists.flat().sort((a, b) => a.madeAt.getTime() - b.madeAt.getTime());
  }

  /** Makes a backup. Only one is made at a time, so an unfinished file is one that can be replaced. */
  async make(tenant: EntityBase, progress: Progress = () => undefined): Promise<void> {
    const folder = join(this.root, folderName(tenant._id));
    await mkdir(folder, { recursive: true });
    const time = new Date().toISOString().replaceAll(':', '');
    const tenantName = String(tenant['name'])
      .replace(/[\p{Cc}/\\:*?"<>|]+/gu, '-')
      .slice(0, LONGEST_NAME);
    const unfinished = join(folder, 'unfinished');
    try {
      await atThisMoment(this.database, tenant, (lists) => writeArchive(unfinished, lists, progress));
      await rename(unfinished, join(folder, `${CLUSTER}_${tenantName}_${time}.tgz`));
    } catch (error) {
      // On a full disk it has taken what the database needs.
      await rm(unfinished, { force: true });
      throw error;
    }
  }

  async makeThoseDue(backend: Backend): Promise<void> {
    await forEach(backend, this.database.collection('tenants').all(), async (tenant) => {
      const latest = (await this.list(tenant._id)).at(-1);
      if (latest && Date.now() - latest.madeAt.getTime() <= DUE_AFTER) return;
      if ((await roomLeft(backend.settings.dataDir)) > 0) await this.make(tenant);
      else backend.app.log.error(`The disk is nearly full: no backup is made of "${String(tenant['name'])}"`);
    });
    await this.deleteOld();
  }

  /**
   * Deletes old backups, but not the last one of a company that is there: no newer one could be made. The files of a deleted tenant are kept
   * as long as one of its backups is there.
   */
  private async deleteOld(): Promise<void> {
    for (const backup of await this.list()) {
      if (Date.now() - backup.madeAt.getTime() < KEPT) continue;
      const isLast = (await this.list(backup.tenantId)).length === 1;
      if (isLast && this.database.collection('tenants').get(backup.tenantId)) continue;
      await rm(backup.path);
      if (!isLast) continue;
      await this.files.deleteAll(backup.tenantId);
      await rm(join(this.root, folderName(backup.tenantId)), { recursive: true });
    }
  }

  private async listFolder(folder: string): Promise<Backup[]> {
    const names = await readdir(join(this.root, folder)).catch(() => []);
    return names.flatMap((name) => {
      const [, day, hour, minute, second] = NAME.exec(name) ?? [];
      if (!day) return [];
      const madeAt = new Date(`${day}${hour}:${minute}:${second}`);
      return { name, tenantId: decodeURIComponent(folder), madeAt, path: join(this.root, folder, name) };
    });
  }
}
