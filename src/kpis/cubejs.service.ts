/** Reads figures from the semantic layer of the tenant. Its measures and dimensions are defined and calculated in an outside service. */
import { Injectable, inject } from '@angular/core';
import { ConfigService } from '@core/services/config.service';
import { SessionService } from '@core/session/session.service';
import type { CubeApi, Meta } from '@cubejs-client/core';
import { once } from '@helpers/async';
import { type Observable, from } from 'rxjs';
import type { KpiDataRow, KpiFormValues } from './kpi-type';
import { OTHERS } from './pipelines/categories';
import { nameOf } from './types/base-kpi';

export type MemberKind = 'measures' | 'dimensions';
export interface CubeMember {
  _id: string;
  name: string;
  title?: string;
}
/** The library writes this for a missing value. */
const NOTHING = '∅';

const namesOf = (members: unknown): string[] => ((members ?? []) as CubeMember[]).map(({ name, _id }) => name ?? _id);

@Injectable({ providedIn: 'root' })
export class CubejsService {
  private readonly config = inject(ConfigService);
  private readonly session = inject(SessionService);
  private cubejsApi?: CubeApi;
  private meta?: Meta;

  /** Loads the library. If this fails, such as without a network, the next call tries again. */
  readonly getCubejs = once(() => import('@cubejs-client/core'));

  async init(): Promise<void> {
    const { default: cubejs } = await this.getCubejs();
    // A function, since the token is renewed while the page is open.
    const token = async (): Promise<string> => `Bearer ${this.session.token ?? ''}`;
    this.cubejsApi = cubejs(token, { apiUrl: this.config.cubejsUrl });
  }

  async getMeta(): Promise<void> {
    this.meta = await (await this.api()).meta({});
  }

  getMeasures(): CubeMember[] | undefined {
    return this.getMember('measures');
  }

  getDimensions(): CubeMember[] | undefined {
    return this.getMember('dimensions');
  }

  getMember(kind: MemberKind): CubeMember[] | undefined {
    return this.meta?.membersForQuery({}, kind).map((member) => ({ _id: member.name, ...member }));
  }

  /** The rows of the first measure, then those of the others. */
  getData(values: KpiFormValues): Observable<KpiDataRow[]> {
    return from(this.load(namesOf(values['measures']), namesOf(values['dimensions'])));
  }

  private async load(measures: string[], dimensions: string[]): Promise<KpiDataRow[]> {
    if (!measures.length) return [];
    const api = await this.api();
    const found = await api.load({ measures, dimensions, order: measures.map((name): [string, 'desc'] => [name, 'desc']) });
    return found
      .series()
      .flatMap(({ title, series }) =>
        series.map(({ value, x }) => ({ serie: title, value: Number(value), _id: x === NOTHING ? nameOf(OTHERS) : x })),
      );
  }

  private async api(): Promise<CubeApi> {
    if (!this.cubejsApi) await this.init();
    if (!this.cubejsApi) throw new Error('The semantic layer has no client');
    return this.cubejsApi;
  }
}
