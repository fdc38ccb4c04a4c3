/**
 * The state of one figure: its total with the change against the period before, the parts of the total, and a chart.
 *
 * @fires sorted
 */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../charts/zux-chart';
import type { ChartOptions, ChartPoint } from '../charts/chart-options';
import '../foundation/components/zux-icon';
import { standardLanguageTag } from '@helpers/locales';
import { currentLanguageCode, translateKey } from '@helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { type Raising, ZuxElement } from '../foundation/zux-element';
import '../widgets/overlays/zux-context-menu';
import '../widgets/zux-tooltip';
import { homeChartWidgetStyles } from './zux-home-chart-widget.styles';

/**
 * In upper case these values are text keys as well, "30days" becoming "30DAYS", so a new period
 * needs a text of that name.
 */
export type HomeChartPeriod = '30days' | '6months' | '1year';

export interface HomeChartWidgetData {
  totalCurrentPeriod?: number;
  /** In percent. */
  totalDiffPercent?: number;
  /**
   * Despite its name, this is written as a plain count, the `value` in the text of `basedOnText`.
   */
  totalDiffPreviousPeriod?: number;
  /** `_id` is a text key, `iconColor` the name of a colour. */
  dataCurrentPeriod?: { _id: string; count?: number; icon: string; iconColor: string }[];
  /**
   * The period to which the data belong. It goes before the widget's own `sort` in the based-on
   * text, while the button shows the widget's `sort`.
   */
  sort?: HomeChartPeriod;
}

/**
 * The menu offers the periods in this order.
 */
const PERIODS: HomeChartPeriod[] = ['30days', '6months', '1year'];
/**
 * One shared object, so that rendering again without a config hands the chart the same reference
 * and Lit sees no change.
 */
const EMPTY: ChartOptions = { series: [] };

/**
 * A missing count is written as 0. The language is read at each call, so the next render follows a
 * change of language.
 */
const write = (count = 0): string => count.toLocaleString(standardLanguageTag(currentLanguageCode()));

/**
 * Draws what it is given and keeps no choice of its own: a period picked in the menu goes out as
 * `sorted`, and the owner answers with a new `sort` and new data.
 */
@customElement('zux-home-chart-widget')
export class ZuxHomeChartWidgetComponent extends ZuxElement {
  static override styles = [baseStyles, homeChartWidgetStyles];

  /** `header` and `help` are text keys. */
  @property() header = '';
  @property() help?: string;
  /** A text key; its text may contain `value` and `period`. */
  @property() basedOnText?: string;
  @property({ attribute: false }) data?: HomeChartWidgetData | null;
  @property({ attribute: false }) chartConfig?: ChartOptions | null;
  @property() sort: HomeChartPeriod = '30days';
  @property({ type: Boolean }) hideSort = false;

  /**
   * While there are no data, the total reads 0, the list is empty, and the change and the based-on
   * text are missing. The class `low` is set only when the button is shown and the chart has no
   * legend enabled, as a legend already keeps the top free.
   */
  protected override render() {
    const { header, help, data, basedOnText, hideSort, chartConfig } = this;
    return html`
      <section class="figures" aria-label=${translateKey(header)}>
        <h2>
          ${translateKey(header)}
          ${
            help
              ? html`
                  <zux-tooltip hoverable clickable content=${translateKey(help)}>
                    <zux-icon name="info" size="small" color="stable"></zux-icon>
                  </zux-tooltip>
                `
              : nothing
          }
        </h2>
        <p class="total">
          <strong>${write(data?.totalCurrentPeriod)}</strong>
          ${this.renderChange(data?.totalDiffPercent)}
        </p>
        ${
          basedOnText && data
            ? html`
                <p class="based-on">${translateKey(basedOnText, this.basis(data))}</p>
              `
            : nothing
        }
        <ul>
          ${data?.dataCurrentPeriod?.map(
            ({ _id, count, icon, iconColor }) => html`
              <li>
                <zux-icon name=${icon} size="small" color=${iconColor}></zux-icon>
                <strong>${write(count)}</strong>
                <span>${translateKey(_id.toUpperCase(), { smart_count: count ?? 0 })}</span>
              </li>
            `,
          )}
        </ul>
      </section>
      <div class="graph ${hideSort || chartConfig?.legend?.enabled ? '' : 'low'}">
        ${hideSort ? nothing : this.renderPeriods()}
        <zux-chart
          emptyStateHeight="6rem"
          .config=${chartConfig ?? EMPTY}
          .definition=${{ title: translateKey(header) }}
        ></zux-chart>
      </div>
    `;
  }

  /**
   * Fills the placeholders of the based-on text. With 1200 and "6months", `value` is 1200 in the
   * writing of the language and `period` the text of 6MONTHS.
   */
  private basis({ totalDiffPreviousPeriod, sort }: HomeChartWidgetData) {
    return { value: write(totalDiffPreviousPeriod), period: translateKey((sort ?? this.sort).toUpperCase()) };
  }

  /**
   * Without a number there is no badge. Zero counts as not less and gets the upward icon, while
   * -3.6 gets the downward one and reads "-4 %". The `bdi` keeps sign, digits and percent sign in
   * this order in languages written from right to left.
   */
  private renderChange(change?: number) {
    if (typeof change !== 'number') return nothing;
    const isLess = change < 0;
    return html`
      <span class="change ${isLess ? 'less' : ''}">
        <zux-icon name=${isLess ? 'down-circle' : 'up-circle'} size="small"></zux-icon>
        <bdi dir="ltr">${Math.round(change)} %</bdi>
      </span>
    `;
  }

  private renderPeriods() {
    const buttons = PERIODS.map((period) => ({
      text: translateKey(period.toUpperCase()),
      // Only reports the choice; `sort` and with it the label of the button stay as they are until
      // the owner sets them.
      handler: () => this.emit('sorted', period),
    }));
    return html`
      <zux-context-menu class="periods" placement="below" .contentButtons=${buttons}>
        <button type="button" aria-haspopup="menu">
          ${translateKey(this.sort.toUpperCase())}
          <zux-icon name="arrow-down" size="small"></zux-icon>
        </button>
      </zux-context-menu>
    `;
  }
}

/**
 * Gives the tag its type in calls such as `querySelector`, together with the details its events
 * carry.
 */
declare global {
  interface HTMLElementTagNameMap {
    'zux-home-chart-widget': Raising<
      ZuxHomeChartWidgetComponent,
      {
        chartClick: ChartPoint;
        sorted: HomeChartPeriod;
      }
    >;
  }
}
