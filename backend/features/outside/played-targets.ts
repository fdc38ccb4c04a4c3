/** Plays the service that learns to recognise products: it takes its time, refuses small photos, and makes files for the played phone. */
import type { ArTargetCall, TargetGeneration, TargetPayload } from '@contract/ar-targets';
import type { EntityBase } from '@contract/wire';
import { Readable } from 'node:stream';
import type { Backend, Call, Caller } from '../../backend';
import { newId } from '../../database/ids';
import { isKey } from '../../database/keys';
import { notFound } from '../../http/errors';
import { fileAddress, readAddress } from '../../media/addresses';
import { FileStore } from '../../media/file-store';
import { measurePicture } from '../../media/pictures';
import { drawNamed } from '../../seed/drawings/drawing-names';
import { EVERY_COMPANY } from '../../database/companies';

/** Which company has made which set; `_id` is the id that the service gave it. */
export const TARGET_COLLECTIONS = 'artargetcollections';
const TARGETS = 'artargets';
/** All work takes this many steps, of this many milliseconds each. */
const [STEPS, STEP_MS] = [3, 1333];
/** The shortest side of a photo, in pixels. */
const SMALLEST = 200;

export interface TargetAnswer {
  body: Record<string, unknown> | unknown[];
  /** The address at which the client can follow the work. */
  location?: string;
}

export interface TargetRequest {
  name: ArTargetCall;
  body: unknown;
  call: Call;
}

interface Work {
  tcId: string;
  isList: boolean;
  began: number;
  result?: TargetPayload;
}

export class PlayedTargets {
  private readonly works = new Map<string, Work>();
  private readonly store: FileStore;

  constructor(private readonly backend: Backend) {
    this.store = new FileStore(backend.settings.dataDir);
  }

  private get targets() {
    return this.backend.database.collection(TARGETS);
  }

  /** Adds the sets of the demo, as if they had been learned before. */
  async takeDemo(): Promise<void> {
    const { database } = this.backend;
    const collections = database.collection(TARGET_COLLECTIONS);
    for (const { _id, _tenantRef, tcId, mode } of database.collection('arexperience').all()) {
      if (!isKey(tcId) || !tcId.startsWith('demo-') || collections.get(tcId)) continue;
      await collections.put([{ _id: tcId, _tenantRef, mode }]);
      // Administrators write what they like here, and it must not keep the server from starting.
      const models = database
        .collection('armodel')
        .find({ experienceRef: _id }, _tenantRef)
        .filter(({ targetId }) => isKey(targetId));
      await this.targets.put(
        models.map((model) => ({ _id: String(model['targetId']), tcId, name: model._id, photo: photoOf(model) })),
      );
    }
  }

  async ask({ name, body, call: { caller, params } }: TargetRequest): Promise<TargetAnswer> {
    const { tcId = '', targetId = '', generationId = '' } = params;
    const { name: called } = ([body].flat()[0] ?? {}) as { name?: string };
    const ofCollection = (): EntityBase[] => this.targets.find({ tcId }, EVERY_COMPANY);
    switch (name) {
      case 'POST targetCollection':
      case 'POST objectTargetCollection':
        return { body: { id: newId() } };
      case 'DELETE targetCollection/:tcId':
      case 'DELETE objectTargetCollection/:tcId':
        await this.targets.delete(ofCollection().map(({ _id }) => _id));
        return { body: {} };
      case 'POST targetCollection/:tcId/targets':
      case 'POST objectTargetCollection/:tcId/target':
        return this.begin(name, tcId, () => this.learn(tcId, newId(), String(called), photosOf(body)));
      case 'PUT objectTargetCollection/:tcId/target/:targetId': {
        const known = this.targetOf(tcId, targetId);
        return this.begin(name, tcId, () => this.learn(tcId, targetId, String(known['name']), photosOf(body)));
      }
      case 'GET objectTargetCollection/:tcId/target':
        return { body: ofCollection().map((target) => ({ id: target._id, name: target['name'] })) };
      case 'DELETE targetCollection/:tcId/target/:targetId':
      case 'DELETE objectTargetCollection/:tcId/target/:targetId':
        await this.targets.delete([this.targetOf(tcId, targetId)._id]);
        return { body: {} };
      case 'POST targetCollection/:tcId/generation/wtc':
      case 'POST objectTargetCollection/:tcId/generation/wto':
        return this.begin(name, tcId, () => this.write(caller, tcId));
      case 'GET targetCollection/:tcId/generation/targets/:generationId':
      case 'GET objectTargetCollection/:tcId/generation/targets/:generationId':
        return { body: { ...this.statusOf(tcId, generationId) } };
      // The service keeps no names of sets.
      case 'PUT targetCollection/:tcId':
      case 'PUT objectTargetCollection/:tcId':
        return { body: {} };
    }
  }

  private targetOf(tcId: string, targetId: string): EntityBase {
    const target = this.targets.get(targetId);
    if (target?.['tcId'] !== tcId) throw notFound();
    return target;
  }

  /** Begins work that goes on by itself, whether anybody follows it or not. */
  private begin(name: string, tcId: string, work: () => Promise<TargetPayload>): TargetAnswer {
    const generationId = newId();
    const begun: Work = { tcId, isList: name.endsWith('/targets'), began: Date.now() };
    this.works.set(generationId, begun);
    const failed = (error: unknown): TargetPayload => {
      this.backend.app.log.error(error);
      return { error: { message: 'The service could not finish its work.' } };
    };
    setTimeout(
      () =>
        void work().then(
          (result) => (begun.result = result),
          (error: unknown) => (begun.result = failed(error)),
        ),
      STEPS * STEP_MS,
    ).unref();
    if (name.endsWith('/wtc')) return { body: {}, location: `/targetCollection/${tcId}/generation/targets/${generationId}` };
    return { body: { generationId } };
  }

  private statusOf(tcId: string, generationId: string): TargetGeneration {
    const work = this.works.get(generationId);
    if (work?.tcId !== tcId) throw notFound();
    const { result, began, isList } = work;
    const step = Math.min(STEPS - 1, Math.floor((Date.now() - began) / STEP_MS));
    const payload = { progress: { percentage: result ? 1 : step / STEPS }, ...result };
    // Pictures are learned in lists, and one that fails does not fail the others.
    const ended = result?.error && !isList ? 'FAILED' : 'COMPLETED';
    return { status: result ? ended : 'RUNNING', payload: isList ? [payload] : payload };
  }

  private async learn(tcId: string, _id: string, name: string, photos: string[]): Promise<TargetPayload> {
    const sizes = await Promise.all(photos.map((photo) => this.sizeOf(photo)));
    const smallest = Math.min(...sizes);
    if (!photos.length || smallest < SMALLEST) {
      const message = `The photo is too small: it needs at least ${SMALLEST} by ${SMALLEST} pixels.`;
      return { error: { message } };
    }
    const rating = smallest < 2 * SMALLEST ? 1 : smallest < 4 * SMALLEST ? 2 : 3;
    // A name stands for one product: what was learned earlier under this name is replaced.
    const former = this.targets.find({ tcId, name }, EVERY_COMPANY).filter((target) => target._id !== _id);
    await this.targets.delete(former.map((target) => target._id));
    await this.targets.put([{ _id, tcId, name, photo: photos[0] }]);
    return { target: { id: _id, rating }, result: { name } };
  }

  /** The shorter side of a photo; 0 when it is no picture. */
  private async sizeOf(photo: string): Promise<number> {
    const { tenantId, id } = readAddress(photo) ?? { tenantId: '', id: '' };
    const svg = drawNamed(id);
    const source = svg ? Buffer.from(svg) : (await this.store.find(tenantId, id))?.path;
    if (!source) return 0;
    const { width, height } = await measurePicture(source).catch(() => ({ width: 0, height: 0 }));
    return Math.min(width, height);
  }

  /** Writes the file of a set. It names the pictures, which lie beside it. */
  private async write({ tenantId }: Caller, tcId: string): Promise<TargetPayload> {
    const mode = this.backend.database.collection(TARGET_COLLECTIONS).get(tcId)?.['mode'];
    const targets = this.targets
      .find({ tcId }, EVERY_COMPANY)
      .map(({ name, photo }) => ({ name, image: String(photo).split('?')[0]!.split('/').pop() }));
    const content = Readable.from([JSON.stringify({ mode, targets })]);
    const address = fileAddress(tenantId, (await this.store.keep(tenantId, content, 'targets.json')).name);
    return mode === 'object' ? { wtoUri: address } : { url: address };
  }
}

const photoOf = (model: EntityBase): unknown => model['photo'] ?? (model['photos'] as unknown[] | undefined)?.[0];

/** The addresses of photos in a request, wherever the various calls have them. */
export function photosOf(body: unknown): string[] {
  const { imageUrl, images, resource } = ([body].flat()[0] ?? {}) as {
    imageUrl?: unknown;
    images?: unknown;
    resource?: { uri?: unknown };
  };
  return [imageUrl ?? [], images ?? [], resource?.uri ?? []].flat().map(String);
}
