/**
 * A field for the participants of a challenge: people or groups, separately for each target if there are any. It reports the
 * chosen participants as ids or as a query. As long as nobody changes it, it reports nothing, so that the participants stay
 * as they are.
 */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import type { EntityBase } from '@contract/wire';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { chainValidators } from '@design-system/foundation/fields/field-validators';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { type IncentiveParticipant, IncentiveParticipantType, type IncentiveTarget } from '@helpers/incentive-types';
import { translateStoredText, userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import type { AvatarUser } from '@design-system/widgets/zux-avatar';
import '@design-system/widgets/zux-tag';
import type { GridQueryValue } from '@grid/state/grid-types';
import '../picking/zux-form-autocomplete';
import type { ZuxFormAutocomplete } from '../picking/zux-form-autocomplete';

interface Entry extends IncentiveParticipant {
  participantReq?: GridQueryValue;
}

/** More participants than this are only counted, not named. */
const MOST_NAMED = 60;

@customElement('zux-form-incentive-participants')
export class ZuxFormIncentiveParticipantsComponent extends ZuxCompositeField<Entry[]> {
  static override styles = [
    baseStyles,
    fieldStyles,
    css`
      .all,
      section {
        display: grid;
        gap: var(--spacing-08);
      }
      .all {
        gap: var(--spacing-16);
      }
      p {
        margin: 0;
        color: var(--ink-soft);
      }
      .names {
        display: flex;
        flex-wrap: wrap;
        gap: var(--spacing-04);
      }
    `,
  ];

  @property() partType?: string;
  /** The targets of the challenge, each of which has its own participants. */
  @property({ attribute: false }) targets?: readonly IncentiveTarget[] | null;
  @property({ reflect: true }) size = 'large';
  private readonly known = new Map<string, EntityBase>();
  /** The picker that has asked for options. */
  private asking?: ZuxFormAutocomplete;

  async updateValues(...candidates: Parameters<ZuxFormAutocomplete['updateValues']>): Promise<void> {
    for (const record of candidates[0] as EntityBase[]) this.known.set(record._id, record);
    await this.asking?.updateValues(...candidates);
  }

  async failLoading(): Promise<void> {
    await this.asking?.failLoading();
  }

  private get entries(): Entry[] {
    return (this.localValue as Entry[] | null | undefined) ?? [];
  }

  protected override prepareValidation(): void {
    super.prepareValidation();
    const isAnybody = ({ participantReq: asked }: Entry): boolean => !asked || asked.mode === 'query' || Boolean(asked.total);
    const isSomebody = (): boolean => !this.required || this.entries.some(isAnybody);
    this._validator = this._validator ? chainValidators(isSomebody, this._validator) : isSomebody;
  }

  /** The targets. Participants whose target no longer exists are in a further part at the end, to be moved or removed. */
  private get parts(): readonly { id: string | null; title?: string }[] {
    const { targets } = this;
    if (!targets) return [{ id: null }];
    const { mode, selectiondIds } = this.requestOf(null);
    return mode === 'query' || selectiondIds?.length ? [...targets, { id: null, title: translateKey('WITHOUTTARGET') }] : targets;
  }

  /**
   * The participants of a target, as they were chosen. With null these are the ones without a target: all participants of a
   * competition, or those whose target was deleted.
   */
  private requestOf(target: string | null): GridQueryValue {
    const known = new Set(this.targets?.map(({ id }) => id));
    const targetOf = (entry: Entry): string | null => (entry.target && known.has(entry.target) ? entry.target : null);
    const own = this.targets ? this.entries.filter((entry) => targetOf(entry) === target) : this.entries;
    const asked = own.flatMap(({ participantReq }) => participantReq ?? []);
    // Several deleted targets may have left participants, which are put together.
    if (asked.length === 1 || asked[0]?.mode === 'query') return asked[0];
    const selectiondIds = own.flatMap(
      ({ participantRef, participantReq }) => participantReq?.selectiondIds ?? participantRef ?? [],
    );
    return { mode: 'selection', selectiondIds, total: selectiondIds.length };
  }

  protected override renderReadonly() {
    return this.parts.map(
      ({ id, title }) => html`
        <section>
          ${
            title
              ? html`
                  <b dir="auto">${translateStoredText(title)}</b>
                `
              : nothing
          }
          ${this.renderNames(this.requestOf(id))}
        </section>
      `,
    );
  }

  protected override renderEditable() {
    const { targets } = this;
    return html`
      <div class="all" role="group" aria-label=${this.ariaLabel ?? nothing} aria-description=${this.ariaDescription || nothing}>
        ${this.parts.map(({ id, title }) => this.renderPicker(id, translateStoredText(title ?? '')))}
        ${
          targets?.length === 0
            ? html`
                <p>${translateKey('NOTARGETSYET')}</p>
              `
            : nothing
        }
      </div>
    `;
  }

  private renderPicker(target: string | null, title: string) {
    const request = this.requestOf(target);
    const isPeople = this.partType !== IncentiveParticipantType.teams;
    const collectionName = isPeople ? 'user' : 'groups';
    return html`
      <section>
        ${
          title
            ? html`
                <b dir="auto">${title}</b>
              `
            : nothing
        }
        <zux-form-autocomplete
          multiple
          returnQuery
          collectionName=${collectionName}
          entityType=${collectionName}
          size=${this.size}
          aria-label=${[this.ariaLabel, title].filter(Boolean).join(' ')}
          .isLocal=${false}
          .value=${request}
          ?disabled=${this.disabled}
          @fetchData=${(event: CustomEvent<object>) => this.onFetch(event, collectionName)}
          @inputChanged=${({ detail }: CustomEvent<GridQueryValue | null>) => this.choose(target, detail)}
        ></zux-form-autocomplete>
        ${this.renderNames(request)}
      </section>
    `;
  }

  private renderNames({ mode, selectiondIds = [], total }: GridQueryValue) {
    if (mode === 'query')
      return html`
        <p>${translateKey('ALLTAKEPART', { smart_count: total ?? 0, n: total ?? 0 })}</p>
      `;
    for (const { participant } of this.entries) if (participant) this.known.set(participant['_id'] as string, participant as EntityBase); // prettier-ignore
    const named = selectiondIds.slice(0, MOST_NAMED).flatMap((id) => this.known.get(id) ?? []);
    const others = selectiondIds.length - named.length;
    return html`
      <div class="names">
        ${named.map(
          (record) => html`
            <zux-tag color="stable-light" size="medium">
              ${record['title'] ? translateStoredText(String(record['title'])) : userDisplayName(record as AvatarUser)}
            </zux-tag>
          `,
        )}
        ${
          others && named.length
            ? html`
                <span>+ ${others}</span>
              `
            : nothing
        }
      </div>
    `;
  }

  private onFetch(event: CustomEvent<object>, collectionName: string): void {
    event.stopPropagation();
    this.asking = event.currentTarget as ZuxFormAutocomplete;
    const field = { name: this.name, collectionName, showAdvancedQueryBuilder: false };
    this.emit('fetchData', { ...event.detail, field });
  }

  /** Changes the participants of a target. People who are chosen for it leave their former target. */
  private choose(chosenFor: string | null, detail: GridQueryValue | null): void {
    const chosen = requestFrom(detail);
    const ids = new Set(chosen.selectiondIds);
    const others = this.parts.filter(({ id }) => id !== chosenFor);
    const all: [string | null, GridQueryValue][] = others.map(({ id }) => {
      const request = this.requestOf(id);
      const left = request.selectiondIds?.filter((other) => !ids.has(other));
      return [id, left ? { ...request, selectiondIds: left, total: left.length } : request];
    });
    const order = (this.targets ?? []).map(({ id }) => id);
    // Somebody who was chosen by name stays with his target, even if another target has "all". So targets with chosen people
    // come first.
    const placeOf = ([id, { mode }]: [string | null, GridQueryValue]): number => {
      if (id === null) return Infinity;
      return order.indexOf(id) + (mode === 'query' ? order.length : 0);
    };
    const requests = [...all, [chosenFor, chosen] as (typeof all)[number]].sort((one, other) => placeOf(one) - placeOf(other));
    void this.setValue(requests.map(([target, participantReq]) => ({ target, participantReq }) as Entry));
  }
}

/** A query must not contain a list of ids, because an empty list would mean nobody. */
function requestFrom(detail: GridQueryValue | null): GridQueryValue {
  if (detail?.mode !== 'query') {
    const selectiondIds = detail?.selectiondIds ?? [];
    return { mode: 'selection', selectiondIds, total: selectiondIds.length };
  }
  const { selectiondIds: _, ...query } = detail;
  return query;
}
