/*
 * Checks the same kinds of chart as tables, axis labels, pictures and live elements. The first
 * tests call the functions directly and need nothing on the page. Those under "on a page" mount a
 * zux-chart, then trigger events on its chart instance instead of moving a mouse. The chart
 * appears some time after mounting, so they wait for it before they look or click. Where `useUTC`
 * is set, moments are built from local dates with `asUTC`, so that the expected labels hold in
 * whatever time zone the tests run.
 */
import { html } from 'lit';
import { mount } from '../testing/mount';
import { asUTC, writeDate, writePlace, writtenPlaces } from './chart-dates';
import type { ChartOptions, TimeUnit } from './chart-options';
import { chartPicture } from './chart-pictures';
import { chartCsv, chartTable } from './chart-table';
import { labelled, toECharts } from './to-echarts';
import './zux-chart';
import type { ZuxChartComponent } from './zux-chart';

/**
 * Months count from 0, so 6 is July: day(1) is the midnight with which 1 July 2026 begins, written
 * as if in UTC.
 */
const day = (date: number): number => asUTC(new Date(2026, 6, date));
/**
 * Several tests share this chart, so none may change it. The later day comes first to show that
 * table rows are sorted, "=Polls" begins like a formula, and Regression must stay out of tables
 * because it takes no mouse.
 */
const perDay: ChartOptions = {
  chart: { type: 'column' },
  xAxis: { type: 'datetime' },
  useUTC: true,
  plotOptions: { series: { stacking: 'normal' } },
  series: [
    {
      name: 'Missions',
      data: [
        [day(2), 3.5],
        [day(1), 1],
      ],
    },
    { name: '=Polls', data: [{ x: day(2), y: 1.5, keys: ['a'] }] },
    { name: 'Regression', data: [[day(1), 9]], enableMouseTracking: false },
  ],
};

describe('charts', () => {
  it('are tables too, with a row for each moment', () => {
    const { rows } = chartTable(perDay);
    expect(rows.map(([, ...values]) => values)).toEqual([
      [1, null],
      [3.5, 1.5],
    ]);
    // The order of day and month depends on the language, so either one passes.
    expect(rows[0][0]).toMatch(/01.*07|07.*01/);
    const csv = chartCsv(perDay, ',');
    expect(csv.startsWith('\ufeff')).toBe(true);
    // A text that people typed must not become a formula.
    expect(csv).toContain(";'=Polls\r\n");
    // With a decimal comma the cells are parted by semicolons, and numbers are written without
    // quotes although they contain a comma.
    expect(csv).toContain(';3,5;1,5\r\n');
  });

  it('write dates as the clock shows them, whatever the season', () => {
    // One date in July and one in January: where clocks change, their offsets from UTC differ, and
    // a single fixed offset would move one of them off midnight.
    expect([day(1), asUTC(new Date(2026, 0, 1))].map((moment) => writeDate('{value:%e/%m %H:%M}', moment, true))).toEqual([
      '1/07 00:00',
      '1/01 00:00',
    ]);
  });

  it('write weeks where they begin, and leave other spans to the axis', () => {
    // 29 days lie between 24 November and 23 December, within the 14 to 100 that get weekly
    // labels. The week of 24 November begins before the first moment, so its label is dropped and
    // four remain, whether weeks begin on Sunday or Monday.
    const [first, last] = [new Date(2026, 10, 24), new Date(2026, 11, 23)];
    const weeksBetween = (from: number, to: number, isUTC = false) => writtenPlaces({ first: from, last: to }, isUTC);
    const days = weeksBetween(first.getTime(), last.getTime())!.map((moment) => new Date(moment));
    expect(days).toHaveLength(4);
    expect(new Set(days.map((date) => `${date.getDay()} ${date.getHours()}`)).size).toBe(1);
    expect(weeksBetween(asUTC(first), asUTC(last), true)).toEqual(days.map(asUTC));
    // About 189 days are too many for weekly labels, and without a unit there is nothing else to
    // choose.
    expect(weeksBetween(first.getTime(), new Date(2027, 5, 1).getTime())).toBeUndefined();
  });

  it('write the time of points where they stand, and of many where a greater time begins', () => {
    const written = (unit: TimeUnit, from: Date, to: Date, format: string, room?: number): string =>
      writtenPlaces({ first: asUTC(from), last: asUTC(to), unit }, true, room)!
        .map((moment) => writeDate(format, moment, true))
        .join(' ');
    expect(written('month', new Date(2026, 9, 1), new Date(2026, 11, 1), '%m/%y')).toBe('10/26 11/26 12/26');
    // Ten months in room for six: 10 / 6 is rounded up to 2, so every second month keeps its
    // label.
    expect(written('month', new Date(2026, 0, 1), new Date(2026, 9, 1), '%m', 6)).toBe('01 03 05 07 09');
    expect(written('year', new Date(2023, 0, 1), new Date(2026, 0, 1), '%Y')).toBe('2023 2024 2025 2026');
    // Month 1 is February, so the span is 138 days, and daily points get labels by the month. 1
    // October lies before the first point and is left out.
    expect(written('day', new Date(2026, 9, 5), new Date(2027, 1, 20), '%e/%m')).toMatch(
      /^1\/10 1\/11 .* 1\/02$|^1\/11 1\/12 1\/01 1\/02$/,
    );
  });

  it('name a point after the days that it stands for, where these are a part of its month or week', () => {
    const named = (unit: TimeUnit, from: Date, at: Date): string =>
      writePlace({ unit, from: asUTC(from) }, '%b %y', asUTC(at), true);
    const october = new Date(2026, 9, 1);
    // The point for October stands at 1 October. Counting from the 27th leaves 27 to 31, from the
    // 31st a single day, and from the 1st the whole month, which the format then names.
    expect([27, 31, 1].map((date) => named('month', new Date(2026, 9, date), october))).toEqual([
      '27–31 Oct',
      '31 Oct',
      'Oct 26',
    ]);
    expect(named('month', new Date(2026, 9, 27), new Date(2026, 10, 1))).toBe('Nov 26');
    // This week ends on 1 November, so both ends need their month.
    expect(named('week', new Date(2026, 9, 29), new Date(2026, 9, 26))).toBe('29 Oct–1 Nov');
  });

  it('know the share of a point in its stack', () => {
    // Both series have a point on 2 July: 3.5 + 1.5 = 5, and 1.5 of 5 is 30 percent.
    expect(labelled(perDay, { seriesIndex: 1, dataIndex: 0 })).toMatchObject({
      y: 1.5,
      total: 5,
      percentage: 30,
      point: { keys: ['a'] },
    });
  });

  describe('on a page', () => {
    const show = async (config: ChartOptions) => {
      const element = await mount<ZuxChartComponent>(html`
        <zux-chart style="display:block;width:400px;height:200px" .config=${config}></zux-chart>
      `);
      // A function, because the svg is not there yet when mounting ends and can be replaced later.
      const drawing = () => element.shadowRoot?.querySelector('svg');
      return { element, drawing };
    };

    it('tell what was clicked, and twice when it was a double click', async () => {
      const { element, drawing } = await show({
        chart: { type: 'column' },
        series: [{ name: 'A', data: [{ name: 'One', y: 5, keys: ['x', 'y'] }] }],
        plotOptions: { series: { animation: false } },
      });
      const heard: [string, unknown][] = [];
      for (const name of ['chartClick', 'chartDoubleClick', 'chartLegendItemClick']) {
        element.addEventListener(name, (event) => heard.push([name, (event as CustomEvent).detail]));
      }
      await vi.waitFor(() => expect(drawing()).toBeTruthy());
      const bar = { componentType: 'series', seriesIndex: 0, dataIndex: 0 };
      // With the clock held at 0, no time passes between the two clicks, however slow the machine
      // is.
      const clock = vi.spyOn(performance, 'now').mockReturnValue(0);
      for (let click = 0; click < 2; click++) element.chart?.trigger('click', bar as never);
      clock.mockRestore();
      element.chart?.trigger('legendselectchanged', { name: 'A', selected: { A: false } });
      expect(heard.map(([name]) => name)).toEqual(['chartClick', 'chartClick', 'chartDoubleClick', 'chartLegendItemClick']);
      expect(heard[0][1]).toMatchObject({ name: 'One', y: 5 });
      // A double click hands over the keys of the point, a click in the legend which series are
      // still selected.
      expect([heard[2][1], heard[3][1]]).toEqual([['x', 'y'], { A: false }]);
    });

    it('of lines tell the point next to where somebody pressed', async () => {
      const days = [1, 2, 3].map((date) => [day(date), 10 * date] as [number, number]);
      const { element } = await show({
        chart: { type: 'areaspline' },
        xAxis: { type: 'datetime' },
        useUTC: true,
        series: [{ name: 'People', data: days }],
        plotOptions: { series: { animation: false } },
      });
      const pressed = vi.fn();
      element.addEventListener('chartClick', (event) => pressed((event as CustomEvent<{ y: number }>).detail.y));
      await vi.waitFor(() => expect(element.chart?.convertToPixel({ seriesIndex: 0 }, days[1])).toBeTruthy());
      const [x, y] = element.chart!.convertToPixel({ seriesIndex: 0 }, days[1]);
      // The click goes to the drawing surface, beside and below the point, so it hits no shape of
      // its own. The nearest day is still 2 July, whose figure is 20.
      element.chart!.getZr().trigger('click', { offsetX: x + 10, offsetY: y + 20 });
      expect(pressed.mock.calls).toEqual([[20]]);
    });

    it.each(['line', 'areaspline'] as const)('show the figures of a %s when they are wanted', async (type) => {
      const { drawing } = await show({
        chart: { type },
        series: [{ name: 'Score', data: [70, 91, null, 83] }],
        plotOptions: { series: { animation: false, dataLabels: { enabled: true } } },
      });
      await vi.waitFor(() => expect(drawing()?.textContent).toMatch(/70.*91.*83/));
    });

    it('mark what stands alone between gaps, and leave a single column in its time', async () => {
      const values = [70, null, 91, null, 80, 82];
      const series = [{ name: 'Score', data: values.map((value, at) => [day(at + 1), value] as [number, number | null]) }];
      const common = { useUTC: true, plotOptions: { series: { animation: false } } };
      const line = toECharts(
        { ...common, chart: { type: 'areaspline' }, xAxis: { type: 'datetime' }, series },
        { width: 400, height: 200 },
      );
      const [{ showSymbol, data }] = line['series'] as { showSymbol: boolean; data: { symbol?: string }[] }[];
      // 70 and 91 have gaps around them and no line to show them, so they keep their symbols. 80
      // and 82 are joined by a line, and the gaps have nothing to mark.
      expect([showSymbol, data.flatMap(({ symbol }, at) => (symbol === 'none' ? [] : values[at]))]).toEqual([true, [70, 91]]);

      const [min, max] = [day(1), day(29)];
      const { element } = await show({
        ...common,
        chart: { type: 'column' },
        xAxis: { type: 'datetime', unit: 'day', min, max },
        series: [{ name: 'Missions', data: [[day(28), 32]] }],
      });
      // The end of the axis must stay near the right edge of the 400 pixels, so one column does
      // not narrow the axis to itself.
      await vi.waitFor(() => expect(element.chart?.convertToPixel({ xAxisIndex: 0 }, max)).toBeGreaterThan(380));
    });

    it('leave the page as pictures with all their words', async () => {
      const words = ['Garlands above the entrance', 'Window', 'Lights'].map((name, at) => ({ name, y: 30 - 8 * at }));
      // The title takes 50 of the 300 pixels in height, so the words must fit into 400 by 250.
      const cloud: ChartOptions = { chart: { type: 'wordcloud' }, series: [{ name: 'Answers', data: words }] };
      // Also before such a chart was on a page.
      const picture = await chartPicture(cloud, 'Answers', 400, 300);
      const { element } = await show(cloud);
      await vi.waitFor(() => expect(element.chart).toBeTruthy());
      const fragment = await element.getSvgFragment(400, 300, 0, 0);
      for (const { name } of words) expect([picture.includes(name), fragment.includes(name)]).toEqual([true, true]);
    });

    it('follow new data, say when there are none, and are released when they go', async () => {
      const { element, drawing } = await show(perDay);
      await vi.waitFor(() => expect(drawing()).toBeTruthy());
      // Kept here because the element may let go of its chart once the data are empty.
      const { chart } = element;
      element.config = { series: [{ name: 'Nothing', data: [] }] };
      await element.updateComplete;
      await vi.waitFor(() => expect(chart?.isDisposed()).toBe(true));
      expect(element.shadowRoot?.querySelector('zux-empty-state')).toBeTruthy();
      element.config = perDay;
      await vi.waitFor(() => expect(drawing()).toBeTruthy());
      const fragment = await element.getSvgFragment(400, 300, 10, 20, 10);
      // The last argument is shared between both sides: 10 + 5 = 15 and 20 + 5 = 25. The `s` flag
      // lets the dot match line breaks in the drawing.
      expect(fragment).toMatch(/^<g transform="translate\(15,25\)".*<\/g>$/s);
      expect(fragment).not.toContain('var(--');
      const last = element.chart;
      element.remove();
      // Nothing is awaited here: removing the element must release the chart at once.
      expect(last?.isDisposed()).toBe(true);
    });
  });
});
