import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { BrokerService } from '@core/data/broker.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionResolver } from '@core/session/session.resolver';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { ModelRegistry } from '@models';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { MenusService } from '@shell/menus/menus.service';
import { UtilsService } from '@shell/utils/utils.service';
import { NEVER, type Observable, of, throwError } from 'rxjs';
import type { FlowNodes } from './flow-graph';
import { TileFlows } from './tile.flows';

/**
 * Here next and otherwise are node numbers that count from 1 and include the starting node, so in
 * a flow begun by run the first given step is 2.
 */
type Step = [type: string, config?: object, next?: number, otherwise?: number];
type Row = Record<string, unknown>;

/** Each step leads to the next one in the list, unless it names others. */
function flowOf(...steps: Step[]): { drawflow: object } {
  const to = (node?: number) => ({ connections: node ? [{ node: String(node) }] : [] });
  // The index counts from 0 and the nodes from 1, so the following node is at + 2. Of three steps
  // the first leads to 2 and the second to 3; the last would lead to 4, which does not exist, so
  // it gets no connection.
  const nodes = steps.map(([type, config, next, otherwise], at) => ({
    data: { type, config },
    outputs: { output_1: to(next ?? (at + 2 <= steps.length ? at + 2 : undefined)), output_2: to(otherwise) },
  }));
  return { drawflow: { Home: { data: Object.fromEntries(nodes.map((node, at) => [at + 1, node])) as FlowNodes } } };
}

const field = (name: string, title: string, type = 'text') => ({ name, title, type });
/**
 * Product has another name in each dataset but the same title and type, which is how its value
 * finds its way across. Code and Pieces exist in one of them only.
 */
const DATASETS = {
  goods: [field('product', 'Product'), field('code', 'Code')],
  deliveries: [field('what', 'Product'), field('pieces', 'Pieces')],
};
/**
 * Name and id are the same here, so the custommodelRef of a row can be compared with the name of
 * its dataset.
 */
const to = (name: string) => ({ customModel: { _id: name, name } });
const FORM = { _id: 'form', slides: [{ items: [field('product', 'Product'), field('pieces', 'Pieces')] }] };
const bread = { _id: 'bread', custommodelRef: 'goods', product: 'Bread', code: '1' };

describe('The steps behind a tile', () => {
  let saved: Row[];
  let told: string[];
  let forms: Row[];
  /** What the user changes in each form. */
  let typed: Row[];
  // What the backend answers. The broker below looks it up at each call, so a test can replace it
  // after the setup.
  let save: (row: Row) => Observable<Row>;
  let flows: TileFlows;

  beforeEach(() => {
    [saved, told, forms, typed] = [[], [], [], []];
    save = of;
    // Resolves to true, because the array is never empty after the push. A confirm dialog is
    // therefore answered with yes and the flow takes output_1.
    const tell = (_: string, message: string) => Promise.resolve(told.push(message) > 0);
    const broker = {
      getById: () => of(FORM),
      getAll: vi.fn(() => of([bread])),
      // The row is recorded before the answer is made, so refused rows are in saved, too.
      upsert: (_: string, row: Row) => (saved.push(row), save(row)),
      change: (_: string, now: Row, { _id }: Row) => (saved.push({ ...now, _id }), save({ ...now, _id })),
    };
    const utils = {
      whileLoading: (work: () => unknown) => work(),
      // Records the values with which the form opens, then answers with them, 12 pieces and the
      // next entry of typed. Once typed is used up, nothing more is changed.
      showFormDynamic: ({ data }: { data: Row }) => (
        forms.push(data),
        Promise.resolve({ data: { ...data, pieces: 12, ...typed.shift() } })
      ),
      showGenericError: (error: unknown) => told.push(String(error)),
      // Selects a row as soon as the list opens, as if the user had tapped it at once.
      showEntityGrid: ({ itemHandler }: GridSettings) =>
        itemHandler!({ _id: 'rice', custommodelRef: 'deliveries', what: 'Rice', isModal: true }, [], null, false),
      onTileFlowRun: (...given: Parameters<TileFlows['onTileFlowRun']>) => flows.onTileFlowRun(...given),
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: BrokerService, useValue: broker },
        { provide: UtilsService, useValue: utils },
        { provide: SessionResolver, useValue: {} },
        { provide: LogService, useValue: { error: () => undefined } },
        { provide: NetworkService, useValue: { isOffline: () => false } },
        { provide: SessionService, useValue: { customApps: [] } },
        { provide: AuthenticationService, useValue: { beforeReload: new Set(), isLoggedIn: () => true } },
        { provide: MenusService, useValue: { getPages: () => [] } },
        {
          provide: DialogService,
          useValue: {
            whenFree: () => Promise.resolve(),
            alert: tell,
            createToast: ({ message }: { message: string }) => tell('', message),
            confirm: ({ message }: { message: string }) => tell('', message),
          },
        },
      ],
    });
    // The steps look datasets up in this static registry and refuse to save into one that is not
    // marked isCustom.
    for (const [name, formFields] of Object.entries(DATASETS)) {
      const model = ModelRegistry.setCollectionName({
        className: name,
        collectionName: name,
        _id: name,
        isCustom: true,
        group: ['stores'],
        fields: ['*'],
        include: [],
      });
      Object.assign(model!, { formFields, appearance: {} });
    }
    flows = TestBed.inject(TileFlows);
  });
  // The registry is not part of the TestBed, so its entries would otherwise stay for the next
  // test.
  afterEach(() => Object.keys(DATASETS).forEach((name) => ModelRegistry._models.delete(name)));

  const run = (...steps: Step[]) => flows.onTileClicked({ _id: 'tile', type: 'page', flow: flowOf(['click'], ...steps) });
  // The query has no conditions but must be there, because the step stops without one. The search
  // then runs unfiltered and gets bread.
  const read: Step = ['fetchdata', { ...to('goods'), query: {} }];

  it('saves into a dataset that was made after the client has started', async () => {
    const made = { _id: 'returns', name: 'returns', fields: DATASETS.goods };
    vi.mocked(TestBed.inject(BrokerService).getAll).mockReturnValue(of([made]) as never);
    await run(['openform', { formRef: 'form' }], ['savetodb', to('returns')]);
    // Removed before the expectation, so that it does not stay registered if that fails; afterEach
    // only knows the names in DATASETS.
    ModelRegistry._models.delete('returns');
    expect([saved.length, told]).toEqual([1, []]);
  });

  // Bread belongs to goods, so in deliveries it counts as a new row with a new id. Its product
  // arrives as what through the common title, and its code is dropped for want of a counterpart.
  it('makes a row of its own from another one', async () => {
    await run(read, ['openalert', { text: 'This is {inputValue}' }], ['savetodb', to('deliveries')]);
    expect(told).toEqual(['This is <span dir="auto">Bread</span>']);
    expect(saved).toEqual([{ _id: expect.any(String), what: 'Bread' }]);
    expect(saved[0]!['_id']).not.toBe('bread');
  });

  it('keeps answers where the dataset has them, also when its form asks under other names', async () => {
    const slides = [{ items: [field('asked', 'Product'), field('pieces', 'Pieces')] }];
    const form = { _id: 'form', slides, datasetfields: { selectedDescription: { name: 'goods' } } };
    TestBed.inject(BrokerService).getById = (() => of(form)) as never;
    // A photo has its drawings beside it.
    typed = [{ asked: 'Rolls', askedNotes: { drawings: 'line.png' } }];
    // The form begins with product under the name asked. On saving, asked goes back into product
    // with the drawings beside it, and code survives because the form passes on earlier fields
    // that it does not contain.
    await run(read, ['openform', { formRef: 'form' }], ['savetodb', { ...to('goods'), forceCreate: true }]);
    expect(forms).toMatchObject([{ asked: 'Bread' }]);
    expect(saved).toMatchObject([{ product: 'Rolls', productNotes: { drawings: 'line.png' }, code: '1' }]);
  });

  // The first step keeps the id because the custommodelRef of bread is the id of goods;
  // forceCreate makes the second one take a new id.
  it('changes a row of the same dataset, unless it shall be a new one', async () => {
    await run(read, ['savetodb', to('goods')], ['savetodb', { ...to('goods'), forceCreate: true }]);
    expect(saved.map(({ _id }) => _id === 'bread')).toEqual([true, false]);
  });

  // The row to compare with is the one from before the first form. If the second form replaced it,
  // Rolls would look unchanged and might not be sent.
  it('saves what two forms in a row have changed', async () => {
    typed = [{ product: 'Rolls' }, { code: '2' }];
    const form: Step = ['openform', { formRef: 'form' }];
    await run(read, form, form, ['savetodb', to('goods')]);
    expect(saved).toMatchObject([{ _id: 'bread', product: 'Rolls', code: '2' }]);
  });

  it('saves once, however often somebody clicks', async () => {
    save = () => NEVER;
    const tile = { _id: 'tile', type: 'page', flow: flowOf(['click'], read, ['savetodb', to('deliveries')]) };
    void flows.onTileClicked(tile);
    void flows.onTileClicked({ tile });
    await vi.waitFor(() => expect(saved).toHaveLength(1));
    // This click can be awaited because it starts nothing: a run of its own would wait for an
    // answer that never comes.
    await flows.onTileClicked(tile);
    expect(saved).toHaveLength(1);
  });

  it('opens the form again with its answers when they are refused, and sends the same row', async () => {
    // The row is already in saved when this is asked, so the first attempt sees a length of 1 and
    // is refused, and the second sees 2 and succeeds.
    save = (row) => (saved.length > 1 ? of(row) : throwError(() => new HttpErrorResponse({ status: 400 })));
    await run(['openform', { formRef: 'form' }], ['openalert', { text: 'Thanks' }], ['savetodb', to('deliveries')]);
    expect(forms).toEqual([{}, { pieces: 12 }]);
    expect(told).toEqual(['Thanks', 'NOTSAVEDTEXT', 'Thanks']);
    expect(saved.map(({ pieces }) => pieces)).toEqual([12, 12]);
    expect(saved[0]!['_id']).toBe(saved[1]!['_id']);
  });

  it.each<[string, Step]>([
    ['somebody leaves the question behind it', ['openconfirm']],
    ['the step behind it finds nothing', read],
  ])('opens the form again when %s, and ends when he leaves the form, too', async (_, behind) => {
    const utils = TestBed.inject(UtilsService) as unknown as { showFormDynamic: (form: { data: Row }) => unknown };
    // The first opening is answered with 7 pieces, the second is closed without an answer, which
    // ends the flow before anything is saved.
    const answers = [{ data: { pieces: 7 } }, null];
    utils.showFormDynamic = ({ data }) => (forms.push(data), Promise.resolve(answers.shift()));
    TestBed.inject(DialogService).confirm = () => Promise.resolve(null);
    vi.mocked(TestBed.inject(BrokerService).getAll).mockReturnValue(of([]) as never);
    await run(['openform', { formRef: 'form' }], behind, ['savetodb', to('deliveries')]);
    expect([forms, saved]).toEqual([[{}, { pieces: 7 }], []]);
  });

  it('ends where steps lead in a circle that nobody can leave', async () => {
    // The alert leads back to node 2, the reading step. None of these three steps can be left by
    // the user, so each of them runs once.
    await run(read, ['savetodb', to('deliveries')], ['openalert', { text: 'Again' }, 2]);
    expect([saved.length, told.length]).toEqual([1, 1]);
  });

  // Closing gives no answer in both runs. The readonly form passes on the value it got, and the
  // circle back to it ends after one alert; the other form ends its flow.
  it('goes on behind a form that can only be closed', async () => {
    const utils = TestBed.inject(UtilsService) as unknown as { showFormDynamic: unknown };
    utils.showFormDynamic = () => Promise.resolve(null);
    await run(read, ['openform', { formRef: 'form', readonly: true }], ['openalert', { text: '{inputValue}' }, 3]);
    await run(read, ['openform', { formRef: 'form' }], ['openalert', { text: 'Never' }]);
    expect(told).toEqual(['<span dir="auto">Bread</span>']);
  });

  it('shows and asks for what was typed as it is', async () => {
    // Quotes would break the JSON into which the value is put, and $& would be expanded by a plain
    // text replacement. The dialog must get it escaped, the query unchanged.
    const typed = `<b>"$&"`;
    const query = {
      advancedFilters: [[{ fieldfiltername: 'code', type: 'text', values: [{ operator: 'is', value: '{inputValue}' }] }]],
    };
    const nodes = flowOf(['itemselect'], ['openconfirm', { text: '{inputValue}?' }], ['fetchdata', { ...to('goods'), query }]);
    await flows.onTileFlowRun((nodes.drawflow as { Home: { data: FlowNodes } }).Home.data, '2', typed);
    expect(told).toEqual(['<span dir="auto">&lt;b&gt;&quot;$&amp;&quot;</span>?']);
    const { getAll } = TestBed.inject(BrokerService) as unknown as { getAll: ReturnType<typeof vi.fn> };
    expect(getAll.mock.calls[0]![0].queryBuilderFilters).toEqual([[{ field: 'code', operator: { _id: 'eq' }, value: typed }]]);
  });

  it('runs the steps of the rows of a list behind a tile', async () => {
    const flow = flowOf(['itemselect'], ['savetodb', to('deliveries')]);
    // The selected row is from deliveries already, so it keeps its id, and isModal must not be
    // saved with it.
    await flows.onTileClicked({ _id: 'tile', type: 'dataset', forceAsTile: true, ...to('deliveries'), flow });
    expect(saved).toEqual([{ _id: 'rice', what: 'Rice' }]);
  });

  it('names what it has not found, and ends there', async () => {
    TestBed.inject(BrokerService).getAll = (() => of([])) as never;
    const nodes = flowOf(['itemselect'], read, ['savetodb', to('deliveries')]).drawflow as { Home: { data: FlowNodes } };
    // Starts at node 2 with the text as the value, as if 376 had been selected. The pattern leaves
    // open which words precede it.
    await flows.onTileFlowRun(nodes.Home.data, '2', '376');
    expect([told, saved]).toEqual([[expect.stringMatching(/: 376$/)], []]);
  });

  it('finds nothing where a word is asked for among numbers', async () => {
    const asked = { fieldname: 'code', fieldfiltername: 'code', type: 'filternumber' };
    const values = [{ operator: 'equal', value: '{inputValue}' }];
    const query = { advancedFilters: [[{ ...asked, values }]] };
    const steps = flowOf(['itemselect'], ['fetchdata', { ...to('goods'), query }], ['openalert', { text: '{inputValue}' }]);
    const nodes = (steps.drawflow as { Home: { data: FlowNodes } }).Home.data;
    // A1 is no number, so its only condition is left out and no search is made; the broker would
    // have returned bread for it. With 376 the search runs and the alert shows the title.
    for (const scanned of ['A1', '376']) await flows.onTileFlowRun(nodes, '2', scanned);
    expect(told).toEqual([expect.stringMatching(/: A1$/), '<span dir="auto">Bread</span>']);
  });

  it('says that something cannot be read', async () => {
    TestBed.inject(BrokerService).getAll = (() => throwError(() => new Error('No answer'))) as never;
    await run(read, ['savetodb', to('deliveries')]);
    expect([told, saved]).toEqual([['Error: No answer'], []]);
  });
});
