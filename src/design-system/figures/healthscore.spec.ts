/*
 * Checks the charts and settings of a score as plain data first, then mounts zux-healthscore and
 * reads what its shadow root shows. evolutionOf builds the report that the data tests share, and
 * draw mounts the element with the same numbers and cards each time. Animations are off during
 * each test and come back once the mounted elements are removed.
 */
import type { ScoreEvolution } from '@contract/stores';
import { html } from 'lit';
import type { ChartOptions } from '../charts/chart-options';
import { disableAnimations } from '@helpers/timelines';
import { translateKey } from '@helpers/texts';
import { mount, unmountAll } from '../testing/mount';
import { toECharts } from '../charts/to-echarts';
import { comparisonChart, evolutionChart } from './healthscore-charts';
import { prepareHealthscoreData } from './healthscore-settings';
import './zux-healthscore';
import type { HealthscoreOverviewConfig, ZuxHealthscoreComponent } from './zux-healthscore';
import './zux-numbers-display';

/**
 * Groups are 10 points wide and count from 1: a score of 72 gives floor(7.2) + 1 = 8, and 100
 * would give 11, so it is capped at 10. A score of null has no group either.
 */
const evolutionOf = (myStore: number | null, average = 65): ScoreEvolution => ({
  evolution: [{ date: '2026-03-01T10:00:00.000Z', value: 70 }],
  comparison: {
    myStore: { value: myStore, groupNumber: myStore === null ? null : Math.min(10, Math.floor(myStore / 10) + 1) },
    average: { value: average, groupNumber: 7 },
    numberOfStoresInGroup: [0, 1, 3, 8, 12, 20, 15, 9, 4, 1].map((value, at) => ({ groupNumber: at + 1, value })),
    chartSettings: { startPoint: 0, groupRange: 10, numberOfGroups: 10 },
  },
});
const wordsOf = (element: Element): string => (element.shadowRoot?.textContent ?? '').replace(/\s+/g, ' ');

describe('the score of a store', () => {
  beforeEach(() => disableAnimations(true));
  afterEach(() => {
    unmountAll();
    disableAnimations(false);
  });

  // The columns are the first series and the marks follow, the average before the store. A mark is
  // a vertical line, so the x of its top point tells where it stands.
  const marksOf = ({ series }: ChartOptions) => series.slice(1).map(({ data }) => (data[1] as [number, number])[0]);

  it('stands in the column of its group, with no points and with all of them', () => {
    // A mark keeps a tenth of the group's width from the edges: 0 in the group from 0 to 10 moves
    // to 1, and 100 in the last group moves to 99, while 72 stays.
    expect([0, 72, 100].map((score) => marksOf(comparisonChart(evolutionOf(score)))[1])).toEqual([1, 72, 99]);
    // Without a score only the mark of the average is left.
    expect(marksOf(comparisonChart(evolutionOf(null)))).toHaveLength(1);
    const { yAxis, series } = comparisonChart(evolutionOf(72));
    // The fullest group has 20 stores, and 20 / 5 ticks gives a step of 4. The eighth column
    // stands in the middle of its group, at 10 * 7.5 = 75.
    expect([yAxis?.max, yAxis?.tickInterval, series[0].data[7]]).toEqual([20, 4, [75, 9]]);
  });

  it('is visible in its history from the first day', () => {
    // The report has a single point, which makes no line, so only its symbol can show it.
    const { series } = toECharts(evolutionChart(evolutionOf(72)), { width: 400, height: 144 });
    expect(series).toMatchObject([{ showSymbol: true }]);
  });

  it('comes with its parts, each under its name', () => {
    // The entry carries its evolution as well, which must not turn into a card: only review is
    // left for that.
    const entry = { healthscore: { today: 87, change: -2 }, review: { today: null, change: null }, evolution: evolutionOf(87) };
    const { overview, cards } = prepareHealthscoreData(entry, entry.evolution, { isDetailed: true });
    expect(overview).toMatchObject({ globalScore: 87, subScore: 65, change: -2 });
    expect(cards).toHaveLength(1);
    expect(cards[0]).toMatchObject({
      title: translateKey('VISITSCORE'),
      score: null,
      helpDescriptionTK: 'VISITSCOREDESCRIPTION',
    });
  });

  // The second number has no value and the second card nothing to emit; the last test relies on
  // both gaps.
  const draw = (displayMode: string, overviewProgressConfig: HealthscoreOverviewConfig) =>
    mount<ZuxHealthscoreComponent>(html`
      <zux-healthscore
        displayMode=${displayMode}
        .overviewProgressConfig=${overviewProgressConfig}
        .numbersDisplayConfig=${[{ title: 'withdrawal', value: 3 }, { title: 'outofstock' }]}
        .cardsProgressConfig=${[{ title: 'One', score: 1, emitDataFromCardClick: 'one' }, { title: 'Two' }]}
        showViewDetails
      ></zux-healthscore>
    `);

  it('shows its change between low and high, or the most that can be reached', async () => {
    const [low, high] = [translateKey('ZUVEXALOW'), translateKey('ZUVEXAHIGH')];
    const changed = await draw('large', { globalScore: 72, globalScoreUnit: 'none', change: 5 });
    // The pattern also checks the order, low before high.
    expect(wordsOf(changed)).toMatch(new RegExp(`${low}.*${high}`));
    const points = await draw('large', { globalScore: 72, globalScoreUnit: 'points', globalMaxScore: 200 });
    expect(wordsOf(points)).toContain('200');
    expect(wordsOf(points)).not.toContain(low);
    const compact = await draw('compact', { globalScore: 72, change: 5 });
    expect(wordsOf(compact)).toContain(`${translateKey('RATED')} 72 ${translateKey('OUTOF100')}`);
    expect(compact.shadowRoot!.querySelector('zux-numbers-display, .details, .end')).toBeNull();
  });

  it('reports the parts that carry something, and nothing for others', async () => {
    const element = await draw('large', { globalScore: 72 });
    const pressed: unknown[] = [];
    element.addEventListener('cardProgressAction', (event) => pressed.push((event as CustomEvent).detail));
    // Both cards are clicked, but only the first has emitDataFromCardClick, so a single event is
    // expected.
    for (const card of element.shadowRoot!.querySelectorAll<HTMLElement>('zux-card-progress')) card.click();
    expect(pressed).toEqual(['one']);
    const numbers = element.shadowRoot!.querySelector('zux-numbers-display')!;
    expect([...numbers.shadowRoot!.querySelectorAll('dd')].map(({ textContent }) => textContent)).toEqual(['3', '-']);
  });
});
