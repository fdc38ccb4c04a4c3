/*
 * Checks in real layout which rows a virtual list draws, where they stand and whether they stay
 * there when the items change. The tests of scrolling and of changing items go through list, whose
 * show, scrollTo and seen act on one frame and wait for it to rest before anything is measured.
 * The last two tests mount markup of their own. The expected places are sums of the heights that
 * rowsFrom gives out, so a change to its formula changes the numbers in the tests.
 */
import { html, render } from 'lit';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import type { ZuxIonScroll } from '../../foundation/components/zux-ion-scroll';
import '../../foundation/components/zux-ion-scroll';
import type { ZuxVirtualItem } from './zux-virtual-item';
import './zux-virtual-scroll';
import type { ZuxVirtualScroll } from './zux-virtual-scroll';

interface Row {
  _id: string;
  height: number;
}
/** Rows 30 to 90 px high. */
const rowsFrom = (first: number, last: number): Row[] =>
  Array.from({ length: last - first }, (_, index) => ({
    _id: `r${first + index}`,
    height: 30 + (Math.abs(first + index) % 4) * 20,
  }));
const draw = ({ _id, height }: Row) => html`
  <div style="height:${height}px">${_id}</div>
`;

async function list(items: Row[], above = 0, growsAtEnd = false) {
  const frame = await mount(html`
    <div style="position:relative;height:400px"></div>
  `);
  // Renders into the same frame each time, so lit updates the elements that are there and the
  // scroll position outlives a change of rows.
  const show = async (rows: Row[]): Promise<void> => {
    render(
      html`
        <zux-ion-scroll>
          <div style="height:${above}px"></div>
          <zux-virtual-scroll .items=${rows} .renderItem=${draw} .growsAtEnd=${growsAtEnd}></zux-virtual-scroll>
        </zux-ion-scroll>
      `,
      frame,
    );
    await settled(frame);
    await rest();
  };
  await show(items);
  const scroll = frame.querySelector('zux-ion-scroll') as ZuxIonScroll;
  const drawn = (): ZuxVirtualItem[] => [...frame.querySelectorAll<ZuxVirtualItem>('zux-virtual-item')];
  // Measured from the top edge of the scroll area, so a row scrolled partly out has a negative
  // place. No row is higher than 90 px, which is why seen drops those at -90 or less.
  const placeOf = (element: Element): number => element.getBoundingClientRect().top - scroll.getBoundingClientRect().top;
  return {
    scroll,
    show,
    drawn,
    /** The visible rows, each with its distance from the top. */
    seen: () =>
      Object.fromEntries(
        drawn()
          .map((row) => [row.textContent.trim(), Math.round(placeOf(row))] as const)
          .filter(([, place]) => place > -90 && place < 400),
      ),
    // The browser limits scrollTop to the possible range, so a huge number such as 1e7 means the
    // end of the list.
    scrollTo: async (top: number): Promise<void> => {
      scroll.scrollTop = top;
      await rest();
    },
  };
}

/**
 * Six animation frames give layout, and the callbacks queued by observers or earlier frames, time
 * to run before a test measures.
 */
const rest = async (): Promise<void> => {
  for (let frame = 0; frame < 6; frame++) await new Promise((resolve) => requestAnimationFrame(resolve));
};

describe('a long list', () => {
  afterEach(unmountAll);

  it('has only the rows around what is seen, at their places', async () => {
    const { scroll, drawn, seen, scrollTo } = await list(rowsFrom(0, 10_000), 100);
    // Each place is the one before plus that row's height: 100 + 30 = 130, then + 50 = 180, + 70 =
    // 250 and + 90 = 340.
    expect(seen()).toMatchObject({ r0: 100, r1: 130, r2: 180, r3: 250, r4: 340 });
    expect(drawn().length).toBeLessThan(20);
    // On average, the rows are 60 px high.
    expect(scroll.scrollHeight).toBeGreaterThan(500_000);
    await scrollTo(300_000);
    // Keys such as r12 keep the order in which they were added, so the first value belongs to the
    // first row drawn. At 0 or less, it leaves no gap at the top.
    const places = Object.values(seen());
    expect(places.length).toBeGreaterThan(4);
    expect([places[0] <= 0, drawn().length < 20]).toEqual([true, true]);
    // The last rows are higher than the list has estimated.
    await scrollTo(1e7);
    const last = drawn().at(-1) as ZuxVirtualItem;
    expect(last.textContent.trim()).toBe('r9999');
    expect(last.getBoundingClientRect().bottom).toBeCloseTo(scroll.getBoundingClientRect().bottom, 0);
  });

  it('keeps what is read in its place while rows come above and below', async () => {
    const { seen, show, scrollTo } = await list(rowsFrom(0, 200));
    await scrollTo(1000);
    const before = seen();
    // The fifty rows added above are 3000 px high: twelve groups of four at 240, plus 50 and 70.
    // The places can only stay equal if the scroll offset grows along. All row objects are new
    // here, so only their contents, such as the _id, can tell which ones were there before.
    await show(rowsFrom(-50, 200));
    expect(seen()).toEqual(before);
    await show(rowsFrom(-50, 400));
    expect(seen()).toEqual(before);
  });

  it('has its end ready for those who add to it, and still keeps what is read in its place', async () => {
    const { scroll, drawn, seen, show, scrollTo } = await list(rowsFrom(0, 200), 0, true);
    expect(seen()).toMatchObject({ r0: 0, r1: 30 });
    // The last row is drawn although the list stands at its top, and the limit of 30 shows that
    // the rows between are left out.
    expect(drawn().at(-1)?.textContent.trim()).toBe('r199');
    expect(drawn().length).toBeLessThan(30);
    await scrollTo(1000);
    const before = seen();
    await show(rowsFrom(-50, 201));
    expect(seen()).toEqual(before);
    await scrollTo(1e6);
    expect(drawn().at(-1)?.getBoundingClientRect().bottom).toBeCloseTo(scroll.getBoundingClientRect().bottom, 0);
  });

  it('stays where it is scrolled to when the order changes, and heights follow their rows', async () => {
    const rows = rowsFrom(0, 8);
    const { scroll, seen, show, scrollTo } = await list(rows);
    // Two groups of four rows at 240 px each. In an area of 400 px, this leaves 80 px to scroll,
    // enough for the 40 below.
    expect(scroll.scrollHeight).toBe(480);
    await show(rows.toReversed());
    expect(seen()).toMatchObject({ r7: 0, r6: 90, r5: 160, r4: 210, r3: 240 });
    await scrollTo(40);
    // Unlike rows added above, a new order must not move the offset: it stays at 40, so r0 stands
    // 40 px above the edge.
    await show(rows);
    expect([scroll.scrollTop, seen()['r0']]).toEqual([40, -40]);
  });

  it('lets others draw, with headers and footers at their places', async () => {
    const drawn: Record<string, number>[] = [];
    const nodeRender: ZuxVirtualScroll['nodeRender'] = (_, nodes, setHeight) => {
      drawn.push(Object.fromEntries(nodes.map(({ cell, top }) => [`${cell.type} ${cell.index}`, top])));
      for (const node of nodes) if (node.cell.type === 'item') setHeight(node, (node.cell.value as Row).height);
    };
    await mount(html`
      <div style="position:relative;height:100px">
        <zux-ion-scroll>
          <zux-virtual-scroll
            .items=${rowsFrom(0, 1000)}
            .nodeRender=${nodeRender}
            .headerFn=${(_: Row, index: number) => (index % 2 ? null : `Week ${index / 2}`)}
            .headerHeight=${() => 20}
            .footerFn=${(_: Row, index: number) => (index === 1 ? 'Sum' : undefined)}
          ></zux-virtual-scroll>
        </zux-ion-scroll>
      </div>
    `);
    await rest();
    const last = drawn.at(-1) as Record<string, number>;
    // Header 0 takes 20 px, item 0 takes 30 and item 1 takes 50, which puts footer 1 at 100. The
    // test gives no height for the footer, yet header 2 follows at 130, so the list counts 30 px
    // for it.
    expect(last).toMatchObject({ 'header 0': 0, 'item 0': 20, 'item 1': 50, 'footer 1': 100, 'header 2': 130, 'item 2': 150 });
    expect(Object.keys(last).length).toBeLessThan(20);
  });

  it('measures a row that grows, and no rows but its own', async () => {
    const inner = rowsFrom(100, 103);
    const frame = await mount(html`
      <div style="position:relative;height:400px">
        <zux-ion-scroll>
          <zux-virtual-scroll
            .items=${rowsFrom(0, 3)}
            .renderItem=${(row: Row) =>
              row._id === 'r1'
                ? html`
                    <zux-virtual-scroll .items=${inner} .renderItem=${draw}></zux-virtual-scroll>
                  `
                : draw(row)}
          ></zux-virtual-scroll>
        </zux-ion-scroll>
      </div>
    `);
    await rest();
    const [outer, nested] = frame.querySelectorAll<HTMLElement>('zux-virtual-scroll');
    // The nested rows r100 to r102 are 30, 50 and 70 px high, 150 together, and stand in for r1
    // between r0 with 30 and r2 with 70. When r100 grows from 30 to 130, both lists must grow by
    // the same 100 px.
    expect([outer.offsetHeight, nested.offsetHeight]).toEqual([30 + 150 + 70, 150]);
    (nested.querySelector('zux-virtual-item > div') as HTMLElement).style.height = '130px';
    await rest();
    expect([outer.offsetHeight, nested.offsetHeight]).toEqual([350, 250]);
  });
});
