import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { BoxService } from '@core/data/box.service';
import { ProceduresService } from '@core/data/procedures.service';
import { RequestService } from '@core/data/request.service';
import { ConfigService } from '@core/services/config.service';
import { LocationsService } from '@core/services/locations/locations.service';
import { SessionService } from '@core/session/session.service';
import { FieldDataService } from '@forms/app/field-data.service';
import type { FormPage } from '@forms/engine/form-options';
import { ModelRegistry } from '@models';
import type { User } from '@models/user.model';
import { firstValueFrom } from 'rxjs';
import { FormThenSave } from '../dialogs/form-then-save';
import { UtilsService } from '../utils/utils.service';
import { oneOf } from '@models/filters';

/** A record that is to be created for a field in which people choose one. */
export interface NewChoice {
  collectionName?: string;
  customModel?: { name?: string } | null;
  /** The first values of the new record. */
  createWith?: object;
}

/** Answers requests of form fields that are not in a form, such as the cells of a list. */
@Injectable({ providedIn: 'root' })
export class FieldFlows {
  private readonly fieldData = inject(FieldDataService);
  private readonly formThenSave = inject(FormThenSave);
  private readonly utils = inject(UtilsService);
  private readonly procedures = inject(ProceduresService);
  private readonly box = inject(BoxService);
  private readonly broker = inject(BrokerService);
  private readonly session = inject(SessionService);
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);
  private readonly locations = inject(LocationsService);

  computeField(request: Parameters<FieldDataService['lookUp']>[0]): Promise<unknown> {
    return this.fieldData.lookUp(request);
  }

  /** The title and picture of a linked page. */
  async previewLink(link: string): Promise<{ url: string; title: string; image?: string; error?: boolean }> {
    return firstValueFrom(this.procedures.call('getLinkPreview', { link }));
  }

  /** A link to the document viewer, which is valid for a limited time. */
  openBoxSession(id: string): Promise<Record<string, unknown> | null> {
    return firstValueFrom(this.box.createViewingSession(id));
  }

  /** How many text messages a template of the queue needs, in the store whose settings are open. */
  countSmsSegments({ value, data }: { value?: string | null; data?: object }): Promise<number> {
    return this.locations.getSmsSegmentsCount(value, data);
  }

  /** The country of the user, according to his network address. */
  locateByNetwork(): Promise<{ countryCode?: string } | null> {
    return firstValueFrom(this.rq.get<{ countryCode?: string } | null>({ url: `${this.config.apiUrl}ip-location/json` }));
  }

  /** A plan, with the user's own course of it. */
  async readPlan(planRef: string): Promise<object | null> {
    const plan = await firstValueFrom(this.broker.getById('plans', planRef));
    const own = { planRef: { eq: planRef }, ownerRef: { eq: this.session.userId } };
    const courses = this.broker.getAll<EntityBase>({ collectionName: 'courses', customFilter: own, limit: 1, noCount: true });
    return plan && { ...plan, course: (await firstValueFrom(courses))[0] ?? null };
  }

  /** Lets the user choose people to mention in a text; with `otherIds` only among these. */
  async pickMentioned({ otherIds }: { otherIds?: string[] } = {}): Promise<{ data: User[] } | null> {
    const filters = otherIds && [[oneOf('_id', otherIds)]];
    // Whoever types "@" goes on with the name.
    const gridExtraOptions = { focusesSearch: true };
    const picked = await this.utils.showUsersSelection({ filters, saveText: 'ZUVEXADONE', gridExtraOptions });
    const users = [picked?.data ?? []].flat();
    return users.length ? { data: users } : null;
  }

  /** Opens the form of a new record. Undefined when the user leaves it. */
  async createForField({ collectionName, customModel, createWith }: NewChoice): Promise<{ data: EntityBase } | undefined> {
    const name = ModelRegistry.getModelByCollectionName(collectionName ?? customModel?.name)?.collectionName;
    if (!name) return undefined;
    // Fields whose values are given are left out of the form.
    const slidesTransform = (pages: FormPage[]): FormPage[] =>
      pages.map((page) => ({ ...page, items: page.items.filter((field) => !Object.hasOwn(createWith ?? {}, field.name)) }));
    const options = { collectionName: name, title: 'NEWITEM', height: 'medium' as const, slidesTransform };
    const data = await this.formThenSave.saveRecord(name, { data: createWith, options });
    return data ? { data } : undefined;
  }
}
