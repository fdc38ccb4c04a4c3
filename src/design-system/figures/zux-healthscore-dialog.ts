/**
 * The history of a store's score: how it has moved in 7, 30 and 90 days, and where the store stands among all. Shown in a
 * dialog, or within a page.
 *
 * @fires cancel
 */
import type { ScoreEvolution } from '@contract/stores';
import { type TemplateResult, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '../charts/zux-chart';
import { isWebHost } from '@helpers/device';
import { translateKey } from '@helpers/texts';
import { closeButton } from '../foundation/overlays/dialog-heading';
import { dismissTopModal } from '../foundation/overlays/presenters';
import { baseStyles } from '../foundation/theme/base-styles';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';
import '../widgets/slides/zux-ion-slide';
import '../widgets/slides/zux-ion-slides';
import '../widgets/tabs/zux-tabs';
import '../widgets/zux-header';
import '../widgets/zux-navbar';
import { MY_STORE, NETWORK, comparisonChart, evolutionChart } from './healthscore-charts';
import './zux-numbers-display';

/** The periods of the report in days, in its order. */
const DAYS = [7, 30, 90];

/**
 * The only state kept here is which period is chosen. Each render picks that period from evolution
 * and hands it to both sections, so choosing a tab changes the numbers and both charts together.
 */
@customElement('zux-healthscore-dialog')
export class ZuxHealthscoreDialogComponent extends ZuxElement {
  /**
   * The element's own rules come after baseStyles, so they win where both are equally specific.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        flex-direction: column;
        min-width: 0;
        max-height: 100%;
        background: var(--surface);
        color: var(--ink);
        font-size: var(--font-size-14);
      }
      .body {
        flex: 1;
        min-height: 0;
        padding: var(--spacing-16) var(--spacing-24) var(--spacing-24);
        overflow: hidden auto;
        overscroll-behavior: contain;
      }
      :host(.mobile) .body {
        padding: var(--spacing-16);
      }
      :host(.inline) .body {
        padding: 0;
        overflow: visible;
      }
      section {
        display: grid;
        grid-template-columns: minmax(0, 1fr);
        gap: var(--spacing-16);
        width: 100%;
        text-align: start;
      }
      section + section {
        margin-top: var(--spacing-24);
        padding-top: var(--spacing-24);
        border-top: var(--border-width-01) solid var(--line);
      }
      zux-ion-slide {
        align-items: start;
        padding-bottom: var(--spacing-32);
      }
      zux-tabs {
        margin-bottom: var(--spacing-16);
      }
      h2,
      p,
      ul {
        margin: 0;
      }
      h2 {
        font-size: var(--font-size-18);
        font-weight: var(--font-weight-900);
      }
      h2 + p,
      ul {
        color: var(--ink-soft);
      }
      ul {
        display: flex;
        flex-wrap: wrap;
        gap: var(--spacing-04) var(--spacing-16);
        padding: 0;
        list-style: none;
      }
      li::before {
        content: '';
        display: inline-block;
        width: 0.625rem;
        height: 0.625rem;
        margin-inline-end: var(--spacing-08);
        border-radius: 50%;
        background: var(--color);
      }
    `,
  ];

  /** One period of the report, or all of them. */
  @property({ attribute: false }) evolution?: ScoreEvolution | ScoreEvolution[] | null;
  /** Set where the element stands within a page, not in a dialog. */
  @property({ type: Boolean }) hideToolbar = false;
  /**
   * A position in the list of periods, not a number of days. It is kept when evolution is
   * replaced.
   */
  @state() private shown = 0;

  protected override hostClasses() {
    // With this class the body loses its padding and no longer scrolls by itself, so the page
    // around it does the scrolling.
    return { inline: this.hideToolbar };
  }

  protected override render() {
    // One period, a list of them and none at all become a list here: flat() unwraps a list that
    // was given, and a missing evolution leaves an empty one, for which the body stays empty.
    const windows = [this.evolution ?? []].flat();
    // Falls back to the first period when a new report has fewer of them than the chosen position
    // needs.
    const evolution = windows[this.shown] ?? windows[0];
    // On the web and within a page the sections stand below each other; elsewhere each gets a
    // slide of its own.
    const isStacked = isWebHost(this) || this.hideToolbar;
    return html`
      ${this.hideToolbar ? nothing : this.renderToolbar()}
      <div class="body">
        ${!evolution ? nothing : isStacked ? this.renderStacked(windows, evolution) : this.renderSlides(windows, evolution)}
      </div>
    `;
  }

  private renderToolbar() {
    return html`
      <zux-header>
        <zux-navbar>${closeButton(() => this.cancel(), 'start')} ${translateKey('OVERVIEW2')}</zux-navbar>
      </zux-header>
    `;
  }

  private cancel(): void {
    // A listener that prevents the default of cancel keeps the dialog open, as dismissTopModal is
    // then not called.
    if (!this.emit('cancel').defaultPrevented) void dismissTopModal(undefined, this);
  }

  /**
   * One row of tabs serves both sections, and each section gets a description, which the slides
   * leave out.
   */
  private renderStacked(windows: ScoreEvolution[], evolution: ScoreEvolution) {
    return html`
      ${this.renderTabs(windows)} ${this.renderEvolution(evolution, 'HSDESCRIPTIONEVOLUTION1')}
      ${this.renderComparison(evolution, 'HSDESCRIPTIONCOMPARISON')}
    `;
  }

  /**
   * Tabs are drawn on each slide, since only one slide may be in view. Both rows get the same
   * position and set the same state, so a choice on one slide also changes the figures on the
   * other.
   */
  private renderSlides(windows: ScoreEvolution[], evolution: ScoreEvolution) {
    const slide = (content: TemplateResult) => html`
      <zux-ion-slide>
        <div style="width:100%">${this.renderTabs(windows)} ${content}</div>
      </zux-ion-slide>
    `;
    return html`
      <zux-ion-slides pager>${slide(this.renderEvolution(evolution))} ${slide(this.renderComparison(evolution))}</zux-ion-slides>
    `;
  }

  /**
   * Draws no tabs for a single period, as there is nothing to choose. The tabSelected event is
   * stopped here, so elements further out that listen for the same event don't take it for their
   * own.
   */
  private renderTabs(windows: ScoreEvolution[]) {
    if (windows.length < 2) return nothing;
    // Labels go by position alone: the first period is called 7 days whatever points it holds, so
    // the report must keep the order of DAYS.
    const tabs = windows.map((_, at) => ({ title: translateKey('DAYSCOUNT', { smart_count: DAYS[at] ?? at }) }));
    return html`
      <zux-tabs
        .tabs=${tabs}
        .initialIndex=${this.shown}
        @tabSelected=${(event: CustomEvent<{ nextIndex: number }>) => {
          event.stopPropagation();
          this.shown = event.detail.nextIndex;
        }}
      ></zux-tabs>
    `;
  }

  private renderEvolution(shown: ScoreEvolution, description?: string) {
    const { evolution, comparison } = shown;
    // The last value minus the first, so 70 at the start and 74 at the end give 4. With fewer than
    // two points there is nothing to compare, and the change stays undefined rather than 0.
    const change = evolution.length > 1 ? evolution[evolution.length - 1].value - evolution[0].value : undefined;
    // A change of 0 gets no colour, just like a missing one; below 0 it is danger, above it
    // success.
    const numbers = [
      { title: 'MYSTORE2', value: comparison.myStore.value },
      { title: 'NETWORK', value: comparison.average.value },
      { title: 'CHANGE', value: change, colorClass: change ? (change < 0 ? 'danger' : 'success') : undefined },
    ];
    return html`
      <section aria-label=${translateKey('HEALTHSCOREEVOLUTION')}>
        <h2>${translateKey('HEALTHSCOREEVOLUTION')}</h2>
        ${renderDescription(description)}
        <zux-numbers-display .entry=${numbers}></zux-numbers-display>
        <zux-chart .config=${evolutionChart(shown)}></zux-chart>
      </section>
    `;
  }

  /**
   * The list does the work of a legend, which comparisonChart turns off. It takes its colours from
   * the same constants as the marks in the chart, so the two can't drift apart.
   */
  private renderComparison(shown: ScoreEvolution, description?: string) {
    return html`
      <section aria-label=${translateKey('COMPARISON')}>
        <h2>${translateKey('COMPARISON')}</h2>
        ${renderDescription(description)}
        <ul>
          <li style="--color:${MY_STORE}">${translateKey('MYSTORE2')}</li>
          <li style="--color:${NETWORK}">${translateKey('ZUVEXAAVG')}</li>
        </ul>
        <zux-chart .config=${comparisonChart(shown)}></zux-chart>
      </section>
    `;
  }
}

/**
 * Gives nothing without a key, which is how the slides go without descriptions. As a const below
 * the class it is ready in time, because it is first called when an element renders.
 */
const renderDescription = (key?: string) =>
  key
    ? html`
        <p>${translateKey(key)}</p>
      `
    : nothing;
