/** One challenge: what it is about, what was sold, what there is to win. The page puts the ranking into the slot. */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { pictureOf } from '../cards/entries/record-parts';
import type { ChartOptions } from '../charts/chart-options';
import '../charts/zux-chart';
import '../foundation/components/zux-icon';
import { labelled } from '@helpers/format';
import { formatDate } from '@helpers/dates';
import { deviceClasses, isWebHost } from '@helpers/device';
import { type IncentiveTarget, IncentiveType } from '@helpers/incentive-types';
import {
  type ParticipantResult,
  averageMilestoneResult,
  findIncentiveParticipant,
  formatIncentiveValue,
  incentiveParticipantsSum,
  incentiveStatusTag,
  incentiveTotalTarget,
  participantProgressText,
  participantResult,
  targetMaxMilestone,
  weightedAmountTotal,
} from '@helpers/incentives';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { tweenTo } from '@helpers/timelines';
import { baseStyles } from '../foundation/theme/base-styles';
import { ZuxElement } from '../foundation/zux-element';
import '../widgets/overlays/zux-progress-bar';
import '../widgets/zux-img';
import '../widgets/zux-tag';
import { type IncentiveRecord, incentivePartStyles, readOwnIds, renderDays, renderKinds, renderPlace } from './incentive-parts';
import { incentiveDetailStyles } from './zux-incentive-detail.styles';

/**
 * The row shows `weight` as a factor, such as x2, beside the unweighted amount. Without a product
 * the row has an empty name and no picture.
 */
export interface SalesBreakdownItem {
  product?: { title?: string; image?: unknown } | null;
  amount: number;
  weight: number;
}

interface TargetEntry {
  target: IncentiveTarget;
  /** The highest milestone of the target. */
  milestone: number;
  /**
   * Changed in place by `onToggle`, and set afresh whenever `prepare` builds the entries for
   * another incentive.
   */
  isOpened: boolean;
}

const SECONDS = 0.2;
/**
 * The no-break spaces keep the gap wide, as the browser would fold ordinary spaces into one.
 */
const BETWEEN = '\u00a0 - \u00a0';
/**
 * One shared object for all drawings without figures, so that the chart does not get a new
 * reference each time.
 */
const NO_FIGURES: ChartOptions = { series: [] };

/**
 * A new `incentive` makes `willUpdate` call `prepare`, which derives `targets` and `score` from it
 * and from the user's ids. `render` then picks the wide or the narrow layout and only reads those
 * two. The ids come from `componentWillLoad`, which the base class runs before the first update,
 * so `prepare` can count on them. Clicks on a target change its entry only, never the record.
 */
@customElement('zux-incentive-detail')
export class ZuxIncentiveDetailComponent extends ZuxElement {
  static override styles = [baseStyles, incentivePartStyles, incentiveDetailStyles];

  /**
   * Replace the object to show changes: Lit compares references, so a change inside the same
   * record does not run `prepare`.
   */
  @property({ attribute: false }) incentive?: IncentiveRecord | null;
  @property({ attribute: false }) kpiChartConfig?: ChartOptions;
  /** Shown only on the web. */
  @property({ attribute: false }) salesBreakdown?: readonly SalesBreakdownItem[] | null;
  @state() private targets: TargetEntry[] = [];
  /**
   * Not a watched property: `prepare` sets it in the same update that draws it. It stays undefined
   * on the web.
   */
  private score?: ParticipantResult;
  private own: ReturnType<typeof readOwnIds> = { groups: [] };
  /** The same at each render, as a new one would draw the chart again. */
  private readonly chart = { title: 'PERFORMANCEEVOLUTIONINCENTIVES' };

  /**
   * The ids are read this once, so a later change of the session does not reach an element that
   * has already loaded.
   */
  protected override componentWillLoad(): void {
    this.own = readOwnIds();
  }

  protected override hostClasses() {
    return deviceClasses(this);
  }

  /**
   * Runs before `render`, so the drawing already sees the new targets. Setting `targets` here does
   * not cause a second update. The call to the base class keeps its watchers working.
   */
  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    if (changed.has('incentive')) this.prepare();
  }

  private prepare(): void {
    const { incentive, own } = this;
    // Clears both before anything else, so that an element whose incentive is taken away keeps
    // nothing of the previous one.
    [this.targets, this.score] = [[], undefined];
    if (!incentive) return;
    const participant = findIncentiveParticipant(incentive, own.userId, own.groups);
    const all = incentive.targets ?? [];
    // The check for a participant matters: without it, a target that has no `id` would equal the
    // missing target of a missing participant and count as the user's own.
    const isOwn = ({ id }: IncentiveTarget): boolean => Boolean(participant) && id === participant?.target;
    const isWeb = isWebHost(this);
    if (!isWeb) this.score = participantResult(incentive, own.userId, own.groups);
    // On the web all targets are listed, elsewhere only the user's own. With top milestones of 10
    // and 40 and the user on the second, the web shows 40 and then 10, with only the 40 open. A
    // record with a single target has it open for everybody. `map` makes a new array, so the sort
    // leaves the record's list alone.
    this.targets = (isWeb ? all : all.filter(isOwn))
      .map((target) => ({ target, milestone: targetMaxMilestone(target), isOpened: all.length === 1 || isOwn(target) }))
      .sort((one, other) => other.milestone - one.milestone);
  }

  protected override render() {
    if (!this.incentive) return nothing;
    return isWebHost(this) ? this.renderWide(this.incentive) : this.renderNarrow(this.incentive);
  }

  /**
   * Formats a number in the unit of the current incentive, so that totals, targets and steps look
   * alike.
   */
  private amountOf(value: number, hasUnit = true): string {
    const { unit, isUnitCurrency } = this.incentive ?? {};
    return formatIncentiveValue(value, hasUnit ? unit : '', isUnitCurrency, false);
  }

  /**
   * The order of the sections fills the grid: the top box, then totals and chart, then sales,
   * targets and ranking. The hidden box at the end stands in when there are no sales.
   */
  private renderWide(incentive: IncentiveRecord) {
    const { salesBreakdown, targets } = this;
    // Without a picture the image is left out, not drawn empty.
    const picture = pictureOf(incentive.background);
    const status = incentiveStatusTag(incentive);
    return html`
      <section class="top box">
        ${
          picture
            ? html`
                <zux-img type="background" .src=${picture}></zux-img>
              `
            : nothing
        }
        <div class="words">
          ${this.renderTitle(incentive)}
          <div class="line">${this.renderKinds(incentive, 'medium')} ${this.renderRange(incentive)} ${renderDays(incentive)}</div>
          ${this.renderDescription(incentive)}
          <div class="line">
            ${
              status.text
                ? html`
                    <zux-tag color=${status.color ?? nothing}>${translateKey(status.text)}</zux-tag>
                  `
                : nothing
            }
            ${(incentive.tags ?? []).map(
              (tag) => html`
                <zux-tag class="app-color" color="app-color">${translateStoredText(tag)}</zux-tag>
              `,
            )}
          </div>
        </div>
      </section>
      <section class="box totals">${this.renderTotals(incentive)}</section>
      <section class="box chart">
        <h3>${translateKey('PERFORMANCEEVOLUTIONINCENTIVES')}</h3>
        ${this.renderChart()}
      </section>
      ${
        salesBreakdown?.length
          ? html`
              <section class="box">
                <h3>${translateKey('SALESBREAKDOWN')}</h3>
                ${this.renderBreakdown(salesBreakdown)}
              </section>
            `
          : nothing
      }
      ${
        targets.length
          ? html`
              <section class="box">
                <h3>${translateKey('INCENTIVETARGETS')}</h3>
                ${this.renderTargets(true)}
              </section>
            `
          : nothing
      }
      <section class="box ranking">
        <h3>${translateKey('INCENTIVELEADERBOARD')}</h3>
        <slot></slot>
      </section>
      ${
        salesBreakdown?.length
          ? nothing
          : html`
              <section class="box empty"></section>
            `
      }
    `;
  }

  private renderTotals(incentive: IncentiveRecord) {
    // Only milestones have something to measure the sum against, so other types show neither the
    // circle nor its caption. The bar takes percent: an average of 0.5 becomes 50, and a result
    // that is missing or not a number becomes 0.
    const hasTargets = incentive.type === IncentiveType.milestones;
    return html`
      <h3>${translateKey('TOTALSALES')}</h3>
      <p class="total">
        <strong>${this.amountOf(incentiveParticipantsSum(incentive), !hasTargets || incentive.isUnitCurrency)}</strong>
        ${hasTargets ? `${translateKey('INCENTIVESOF')} ${this.amountOf(incentiveTotalTarget(incentive))}` : nothing}
      </p>
      ${
        hasTargets
          ? html`
              <zux-progress-bar
                shape="circle"
                .progressValue=${100 * (averageMilestoneResult(incentive) || 0)}
                progressValueFontSize="font-size-20"
                percentValueColorScheme
              ></zux-progress-bar>
              <p class="caption">${translateKey('INCENTIVEGENERALTARGET')}</p>
            `
          : nothing
      }
    `;
  }

  /**
   * The last row is computed from the items themselves and not from the formatted amounts above
   * it, so rounding in the display cannot add up. The caller leaves out the whole box when the
   * list is empty.
   */
  private renderBreakdown(items: readonly SalesBreakdownItem[]) {
    return html`
      ${items.map(({ product, amount, weight }) => {
        const picture = pictureOf(product?.image);
        return html`
          <div class="product">
            ${
              picture
                ? html`
                    <zux-img .src=${picture} alt=""></zux-img>
                  `
                : nothing
            }
            <span dir="auto">${translateStoredText(product?.title ?? '')}</span>
            <b>${this.amountOf(amount)}</b>
            <span class="weight">x${weight}</span>
          </div>
        `;
      })}
      <div class="product sum">
        <span>${labelled(translateKey('TOTAL'), '')}</span>
        <b>${this.amountOf(weightedAmountTotal(items))}</b>
      </div>
    `;
  }

  /**
   * The progress part needs both a score and the milestone type. A participant in a competition
   * therefore gets a place at the top but no bar.
   */
  private renderNarrow(incentive: IncentiveRecord) {
    const { score } = this;
    return html`
      <div class="head">${this.renderTitle(incentive)} ${renderPlace(score)}</div>
      <div class="line">${this.renderKinds(incentive, 'small')}</div>
      ${this.renderDescription(incentive)}
      <div class="line">${renderDays(incentive)} ${this.renderRange(incentive)}</div>
      ${score && incentive.type === IncentiveType.milestones ? this.renderMilestones(score) : nothing}
      <h3>${translateKey('PERFORMANCEEVOLUTIONINCENTIVES')}</h3>
      ${this.renderChart()}
      <h3>${translateKey('INCENTIVELEADERBOARD')}</h3>
      <slot></slot>
    `;
  }

  private renderMilestones(score: ParticipantResult) {
    // Never below zero: 25 of 40 leaves 15, while 45 of 40 leaves 0. A score without a milestone
    // also leaves 0.
    const left = Math.max(0, (score.milestone ?? 0) - score.progress);
    const { unit, isUnitCurrency } = this.incentive ?? {};
    return html`
      <div class="reached-so-far">
        <strong>${participantProgressText(score)}</strong>
        <span>${formatIncentiveValue(left, unit, isUnitCurrency)} ${translateKey('INCENTIVELEFT')}</span>
      </div>
      <zux-progress-bar
        .progressValue=${100 * (score.result || 0)}
        progressValueFontSize="font-size-14"
        .percentProgressColorScheme=${false}
      ></zux-progress-bar>
      ${
        this.targets.length
          ? html`
              <h3>${translateKey('MILESTONES')}</h3>
              ${this.renderTargets(false)}
            `
          : nothing
      }
    `;
  }

  /**
   * `onToggle` finds the rows as the next sibling of the button, so nothing may come between the
   * two. Closed rows are still in the document at height 0, and `inert` keeps them from keyboard
   * and screen reader.
   */
  private renderTargets(isWeb: boolean) {
    return this.targets.map((entry) => {
      const { target, milestone, isOpened } = entry;
      const n = this.amountOf(milestone);
      return html`
        <article>
          <button type="button" class="target" aria-expanded=${isOpened} @click=${(event: Event) => this.onToggle(event, entry)}>
            <b dir="auto">${translateStoredText(target.title ?? '')}</b>
            <span>${isWeb ? n : translateKey('REACHTARGET', { n })}</span>
            <zux-icon name=${isOpened ? 'arrow-up' : 'arrow-down'} size="small" color="stable"></zux-icon>
          </button>
          <div class="milestones" style=${isOpened ? 'height:auto' : 'height:0'} ?inert=${!isOpened}>
            <table>${this.renderSteps(target, isWeb)}</table>
          </div>
        </article>
      `;
    });
  }

  /**
   * Serves both layouts, highest value first, like the targets themselves. A target without
   * milestones gives an empty table.
   */
  private renderSteps({ milestones = [] }: IncentiveTarget, isWeb: boolean) {
    const { score } = this;
    // Sorts a copy, as a form may show the record's own list.
    const steps = [...milestones].sort((one, other) => other.value - one.value);
    return steps.map(({ value, reward }) => {
      // Reaching the exact value counts: a progress of 20 marks the steps 20 and 10, but not 40.
      // The web lists the targets of everybody, so it marks none.
      const isReached = !isWeb && score !== undefined && score.progress >= value;
      // Drawn for open steps too, but invisible, so that the amounts stay in line. Role and label
      // are set only on reached steps.
      const mark = html`
        <zux-icon
          class=${isReached ? '' : 'hidden'}
          name="check"
          size="small"
          color="app-color"
          role=${isReached ? 'img' : nothing}
          aria-label=${isReached ? translateKey('MILESTONEREACHED') : nothing}
        ></zux-icon>
      `;
      return html`
        <tr class=${isReached ? 'reached' : ''}>
          <th scope="row" dir="auto">${translateStoredText(reward ?? '')}</th>
          <td>${isWeb ? nothing : mark} ${this.amountOf(value)}</td>
        </tr>
      `;
    });
  }

  /**
   * The button is taken from the event before the first `await`, because `currentTarget` is empty
   * once the event has been handled.
   */
  private async onToggle({ currentTarget }: Event, entry: TargetEntry): Promise<void> {
    const steps = (currentTarget as HTMLElement).nextElementSibling as HTMLElement;
    // The entry changes only after the animation, so a second click during it aims for the same
    // state and does not turn back halfway.
    const isOpened = !entry.isOpened;
    await tweenTo(steps, SECONDS, { height: isOpened ? 'auto' : 0 });
    entry.isOpened = isOpened;
    // The entry was changed in place and `targets` is still the same array, so Lit would not
    // notice by itself. The new drawing updates the arrow, `aria-expanded` and `inert`, and writes
    // the height at which the animation ended.
    this.requestUpdate();
  }

  private renderTitle({ title = '' }: IncentiveRecord) {
    return html`
      <h2 dir="auto">${translateStoredText(title)}</h2>
    `;
  }

  private renderDescription({ description }: IncentiveRecord) {
    return description
      ? html`
          <p class="description" dir="auto">${translateStoredText(description)}</p>
        `
      : nothing;
  }

  private renderKinds(incentive: IncentiveRecord, size: string) {
    const n = incentive.winners ?? 0;
    const isCompetition = incentive.type === IncentiveType.competition;
    // Calls the imported function, not this method. Only a competition names its winners, and a
    // missing number counts as 0.
    return renderKinds(incentive, size, isCompetition ? translateKey('INCENTIVESTOPWINNERS', { n, smart_count: n }) : nothing);
  }

  private renderRange({ startDate, endDate }: IncentiveRecord) {
    // A missing date leaves its side empty, but the separator stays, so an open end still reads as
    // a range.
    const [start, end] = [startDate, endDate].map((date) => (date ? formatDate(date, 'L') : ''));
    return html`
      <span class="range">${[start, end].join(BETWEEN)}</span>
    `;
  }

  /**
   * Both layouts draw the chart through here, with the one definition object and, without figures,
   * the shared empty config.
   */
  private renderChart() {
    return html`
      <zux-chart class="kpichart" .definition=${this.chart} .config=${this.kpiChartConfig ?? NO_FIGURES}></zux-chart>
    `;
  }
}
