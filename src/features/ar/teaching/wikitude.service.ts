/** Keeps the sets of products in step with the outside service that learns them. Errors have the form {`error`: {`message`}}. */
import { HttpErrorResponse } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { AR_TARGETS, type TargetGeneration } from '@contract/ar-targets';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { RequestService } from '@core/data/request.service';
import { ConfigService } from '@core/services/config.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { is } from '@models/filters';
import { firstValueFrom } from 'rxjs';
import { GenerationFailed, followGeneration, payloadOf } from './follow-generation';

export interface Experience extends EntityBase {
  name?: string;
  mode?: 'object' | 'image';
  tcId?: string;
  wtoUrl?: string;
}

export interface Model extends EntityBase {
  experience?: Experience | null;
  experienceRef?: string;
  photo?: string;
  photos?: string[];
  targetId?: string | null;
  rating?: number;
}

interface Progress {
  emit(percentage: number): void;
}

@Injectable({ providedIn: 'root' })
export class WikitudeService {
  private readonly broker = inject(BrokerService);
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);
  private readonly coreConfig = inject(CoreConfigService);
  /** Collections that are being made, by the id of their set. */
  private readonly making = new Map<string, Promise<Experience>>();

  /** Makes a collection for the set at the service, or renames it. */
  updateExperience(experience: Experience): Promise<Experience> {
    return told(async () => {
      const { _id, name, tcId } = experience;
      if (tcId) {
        await firstValueFrom(this.rq.put({ url: this.addressOf(experience), body: { name } }));
        return experience;
      }
      const own = isObject(experience) ? { sdkVersion: '8.0' } : { cloudArchive: { enabled: false } };
      const { id } = await this.post<{ id?: string }>(this.addressOf(experience), { name, ...own, metaData: { _id } });
      if (!id) throw new GenerationFailed('ARSERVICEFAILED');
      return this.save('arexperience', experience, { tcId: String(id) });
    });
  }

  async deleteExperience(experience: Experience): Promise<unknown> {
    return experience.tcId ? told(() => this.delete(this.addressOf(experience))) : undefined;
  }

  /** Lets the service learn a product. `progress` gets numbers from 0 to 100. */
  updateModel(model: Model, progress: Progress): Promise<Model | undefined> {
    return told(async () => {
      const known = await this.experienceOf(model);
      if (!known?.mode) return undefined;
      const experience = await this.withCollection(known);
      return isObject(experience)
        ? this.updateModelObject(model, experience, progress)
        : this.updateModelImage(model, experience, progress);
    });
  }

  async deleteModel(model: Model): Promise<unknown> {
    if (!model.targetId) return undefined;
    const experience = await this.experienceOf(model);
    if (!experience?.tcId || !['object', 'image'].includes(experience.mode ?? '')) return undefined;
    return told(() => this.delete(this.addressOf(experience, 'target', model.targetId ?? '')));
  }

  /** Makes the file with which phones recognise the products of a set. */
  generate(known: Experience, progress: Progress): Promise<Experience | undefined> {
    return told(async () => {
      const experience = await this.withCollection(known);
      await this.learnRest(experience);
      const id = isObject(experience)
        ? (await this.post<{ generationId?: string }>(this.addressOf(experience, 'generation', 'wto'), {})).generationId
        : await this.generateImage(experience);
      if (!id) throw new GenerationFailed('ARSERVICEFAILED');
      const { url, wtoUri } = payloadOf(await this.follow(experience, id, progress));
      const made = isObject(experience) ? wtoUri : url;
      if (!made) return experience;
      return this.save('arexperience', experience, { wtoUrl: await firstValueFrom(this.broker.updloadToS3(made)) });
    });
  }

  /**
   * Lets the service learn products that it does not know yet, such as those of a copied company. Refusals were shown when they were saved.
   */
  private async learnRest(experience: Experience): Promise<void> {
    const filters = [[is('experienceRef', 'eq', experience._id), is('targetId', 'exists', false)]];
    const { data } = await firstValueFrom(
      this.broker.getAll<Model>({ collectionName: 'armodel', filters, fields: ['*'], skip: 0, limit: -1 }),
    );
    const learn = (model: Model) => this.updateModel({ ...model, experience }, { emit: () => undefined });
    await Promise.allSettled(data.map(learn));
  }

  async getObjectTarget(model: Model): Promise<{ id: string; name: string }[] | undefined> {
    const experience = await this.experienceOf(model);
    if (!experience?.tcId) return undefined;
    return firstValueFrom(this.rq.get<{ id: string; name: string }[]>({ url: this.addressOf(experience, 'target') }));
  }

  /** The service's own page for a product that is recognised by its shape. */
  getStudioUrl({ experience, targetId }: Model): string {
    return `${this.coreConfig.getKey('wikitudeStudioUrl')}projects/object/${experience?.tcId}/studio/${targetId}`;
  }

  /** Makes the collection of a set if it is missing: the service may have been away before. Products saved at the same time share one. */
  private withCollection(experience: Experience): Promise<Experience> {
    const { _id, tcId } = experience;
    if (tcId) return Promise.resolve(experience);
    const made = this.making.get(_id) ?? this.makeUpFor(experience).finally(() => this.making.delete(_id));
    this.making.set(_id, made);
    return made;
  }

  private async makeUpFor(experience: Experience): Promise<Experience> {
    // The set may come from a list that was read before its collection was made.
    const latest = await firstValueFrom(this.broker.getById<Experience>('arexperience', experience._id));
    return latest?.tcId ? latest : this.updateExperience(latest ?? experience);
  }

  private async updateModelObject(model: Model, experience: Experience, progress: Progress): Promise<Model | undefined> {
    const { _id, targetId, photos = [] } = model;
    const again: { generationId?: string } = targetId
      ? await this.put(this.addressOf(experience, 'target', targetId), { images: photos })
      : {};
    // The service may not know the product: it has moved to this set, and learning it here has failed before.
    const { generationId } = again.generationId
      ? again
      : await this.post<typeof again>(this.addressOf(experience, 'target'), { name: _id, resource: { uri: photos, fov: 60 } });
    if (!generationId) throw new GenerationFailed('ARSERVICEFAILED');
    const { result } = payloadOf(await this.follow(experience, generationId, progress));
    if (!result || again.generationId) return model;
    const learned = (await this.getObjectTarget({ ...model, experience }))?.find(({ name }) => name === _id);
    return learned ? this.keepTarget(model, experience, { targetId: learned.id }) : model;
  }

  /** Replaces the photo of a product. The old one is deleted first; after a failure in between, saving the product again mends it. */
  private async updateModelImage(model: Model, experience: Experience, progress: Progress): Promise<Model | undefined> {
    const { _id, targetId, photo } = model;
    if (targetId) await this.delete(this.addressOf(experience, 'target', targetId));
    const { generationId } = await this.post<{ generationId?: string }>(this.addressOf(experience, 'targets'), [
      { name: _id, imageUrl: photo },
    ]);
    if (!generationId) throw new GenerationFailed('ARSERVICEFAILED');
    const { target, error } = payloadOf(await this.follow(experience, generationId, progress));
    if (target) return this.keepTarget(model, experience, { targetId: target.id, rating: target.rating });
    if (error?.message) throw new GenerationFailed(error.message);
    return model;
  }

  /** Stores what was learned. When the product was deleted meanwhile, the service forgets it again. */
  private async keepTarget(model: Model, experience: Experience, learned: { targetId: string; rating?: number }) {
    try {
      return await this.save('armodel', model, learned);
    } catch (error) {
      if ((error as { status?: number }).status !== 404) throw error;
      await this.delete(this.addressOf(experience, 'target', learned.targetId));
      return undefined;
    }
  }

  private async generateImage(experience: Experience): Promise<string | undefined> {
    const answer = await firstValueFrom(this.rq.postRaw(this.addressOf(experience, 'generation', 'wtc'), {}, false, true));
    return answer.headers?.get('location')?.split('/').pop();
  }

  private follow(experience: Experience, generationId: string, progress: Progress): Promise<TargetGeneration> {
    const url = this.addressOf(experience, 'generation', 'targets', generationId);
    return followGeneration(() => firstValueFrom(this.rq.get<TargetGeneration>({ url })), progress);
  }

  /** The set of a product. A product that was just saved may only have the set's id. */
  private async experienceOf({ experience, experienceRef }: Model): Promise<Experience | null | undefined> {
    if (experience?.mode && (!experienceRef || experience._id === experienceRef)) return experience;
    return experienceRef ? firstValueFrom(this.broker.getById<Experience>('arexperience', experienceRef)) : undefined;
  }

  /** Saves only the changed fields, since somebody else may be changing the same record. */
  private async save<Data extends EntityBase>(collection: string, record: Data, changes: Partial<Data>): Promise<Data> {
    const saved = await firstValueFrom(this.broker.patch<EntityBase>(collection, { _id: record._id, ...changes }));
    return { ...record, ...changes, _lmt: saved?._lmt ?? record._lmt };
  }

  private addressOf(experience: Experience, ...path: string[]): string {
    const parts = [...(experience.tcId ? [experience.tcId] : []), ...path].map(encodeURIComponent);
    const collection = isObject(experience) ? 'objectTargetCollection' : 'targetCollection';
    return `${this.config.externalUrl}${AR_TARGETS.replace('external/', '')}${[collection, ...parts].join('/')}`;
  }

  private post<Answer>(url: string, body: unknown): Promise<Answer> {
    return firstValueFrom(this.rq.post<Answer>({ url, body }));
  }

  private put<Answer>(url: string, body: unknown): Promise<Answer> {
    return firstValueFrom(this.rq.put<Answer>({ url, body }));
  }

  private delete(url: string): Promise<unknown> {
    return firstValueFrom(this.rq.delete({ url }));
  }
}

const isObject = ({ mode }: Experience): boolean => mode === 'object';

async function told<Answer>(work: () => Promise<Answer>): Promise<Answer> {
  try {
    return await work();
  } catch (error) {
    const answer = error instanceof HttpErrorResponse ? (error.error as { error?: { message?: string } } | null) : undefined;
    const message = error instanceof GenerationFailed ? error.message : (answer?.error?.message ?? 'ARSERVICEAWAY');
    throw Object.assign(new Error(message), { error: { message } });
  }
}
