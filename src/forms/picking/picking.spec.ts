/*
 * Tests the picker in a browser, with lists that open in the modals of a mounted page. The tests
 * play the user, by clicks and keys, and also the owner of the field, who answers `fetchData` with
 * `updateValues`. The page has to be drawn before a list is opened, and its class decides how
 * choices arrive: at once on the desktop, and when the sheet is done on the phone. Since modals
 * stand in the document and not in the field, the helpers search the whole document for them and
 * wait until they are gone.
 */
import { registerElements } from '@design-system/element-registry';
import type { ZuxGridComponent } from '@grid/zux-grid';
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/lists/zux-ion-refresher-content';
import { holdsFieldContract } from '@design-system/testing/field-contract';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import { pickerTitle } from './picker-titles';
import './zux-form-autocomplete';
import type { ZuxFormAutocomplete } from './zux-form-autocomplete';
import type { ZuxFormAutocompleteDialog } from './zux-form-autocomplete-dialog';

const DAYS = ['Monday', 'Tuesday', 'Wednesday'];
/**
 * Waits for the focus as well as for the open modal, because keys that are sent earlier would not
 * reach the list.
 */
const openList = () =>
  vi.waitUntil(
    () => document.querySelector<ZuxFormAutocompleteDialog>('zux-ion-modal.open zux-form-autocomplete-dialog:focus-within'),
    {
      timeout: 10_000,
    },
  );
/** The page in which pickers open their lists. They take its layout. */
const drawPage = (layout: 'web' | 'mobile') =>
  mount(html`
    <app-root class=${layout}><zux-ion-modal-controller></zux-ion-modal-controller></app-root>
  `);
/**
 * A modal that is still closing would be found by the next search of the document, so tests wait
 * until its element is gone.
 */
const isClosed = () => vi.waitFor(() => expect(document.querySelector('zux-ion-modal')).toBe(null));

holdsFieldContract('zux-form-autocomplete', {
  value: 'Monday',
  props: { values: DAYS },
  enter: async (field) => {
    // A locked field opens no list, so waiting for one here would only time out.
    if (field.readonly || field.disabled) return userEvent.keyboard(' ');
    await drawPage('web');
    await userEvent.keyboard('{ArrowDown}');
    await openList();
    // Enter has to take the first of `DAYS`, which is the `value` given above.
    await userEvent.keyboard('{Enter}');
    return isClosed();
  },
});

describe('the picker', () => {
  afterEach(unmountAll);

  const draw = async (props: Partial<ZuxFormAutocomplete>, layout: 'web' | 'mobile' = 'web') => {
    await drawPage(layout);
    const field = await mount<ZuxFormAutocomplete>(
      html`
        <zux-form-autocomplete
          .values=${props.values ?? DAYS}
          .isLocal=${props.isLocal}
          ?idOnly=${props.idOnly}
        ></zux-form-autocomplete>
      `,
      layout,
    );
    // The remaining props are assigned after this listener is added, so that requests they cause
    // are recorded too. The array is live: tests read it again after each step.
    const fetches: unknown[] = [];
    field.addEventListener('fetchData', (event) => fetches.push((event as CustomEvent).detail));
    Object.assign(field, props);
    await settled(field);
    const open = async () => {
      await userEvent.click(field);
      return openList();
    };
    return { field, fetches, open, text: () => field.shadowRoot?.querySelector('.entity-content')?.textContent?.trim() };
  };
  const tap = async (dialog: Element, title: string) => {
    // Compares the whole trimmed title. A title that is not in the list clicks nothing, and the
    // test then fails at its next expectation.
    const options = [...dialog.shadowRoot!.querySelectorAll<HTMLElement>('[role=option]')];
    options.find((option) => option.textContent?.trim() === title)?.click();
    await settled(dialog);
  };

  it('chooses by a button of its own, without the list', async () => {
    const me = { _id: 'me', title: 'Somebody' };
    const { field } = await draw({
      values: [],
      extraButton: { title: 'ASSIGNTO', buttons: [{ text: 'ME', handler: () => me }] },
    });
    const chosen = vi.fn();
    field.addEventListener('inputChanged', (event) => chosen((event as CustomEvent).detail));
    // No list is opened: what the handler returns is itself the choice, and has to arrive as the
    // detail of `inputChanged`.
    field.shadowRoot!.querySelector<HTMLElement>('.choice')!.click();
    await vi.waitFor(() => expect(chosen).toHaveBeenCalledWith(me));
    await isClosed();
  });

  it('tells of each choice of several at once on the desktop', async () => {
    const { field, open } = await draw({ multiple: true, value: ['Monday'] });
    const dialog = await open();
    await tap(dialog, 'Tuesday');
    await vi.waitFor(() => expect(field.value).toEqual(['Monday', 'Tuesday']));
    await userEvent.keyboard('{Escape}');
    await isClosed();
    // Escape only closes the list. The choice was handed over before and must not be taken back.
    expect(field.value).toEqual(['Monday', 'Tuesday']);
  });

  it('takes several on the phone when the sheet is done, and none when it is closed', async () => {
    const { field, open } = await draw({ multiple: true }, 'mobile');
    await tap(await open(), 'Tuesday');
    // The tap alone changes nothing on the phone. Both undefined and null count as empty here.
    expect(field.value ?? null).toBe(null);
    await userEvent.click(
      document.querySelector('zux-form-autocomplete-dialog')!.shadowRoot!.querySelector('header zux-icon-button')!,
    );
    await isClosed();
    expect(field.value ?? null).toBe(null);
    // The second sheet has to start afresh: if it still held Tuesday from the closed one, the
    // value below would have two entries.
    await tap(await open(), 'Wednesday');
    await (document.querySelector('zux-form-autocomplete-dialog') as ZuxFormAutocompleteDialog).beforeDismiss();
    await vi.waitFor(() => expect(field.value).toEqual(['Wednesday']));
  });

  it('adds what was typed with Enter', async () => {
    const { field, open } = await draw({ allowCustomTag: true, idOnly: true, isLocal: true });
    // Holiday is none of `DAYS`, so only the typed text itself can give this value.
    await userEvent.fill((await open()).shadowRoot!.querySelector('input')!, 'Holiday');
    await userEvent.keyboard('{Enter}');
    await vi.waitFor(() => expect(field.value).toBe('Holiday'));
  });

  it('takes what was typed with Enter while a search still runs, and not the first of the options before it', async () => {
    const { field, open, fetches } = await draw({ tag: true, idOnly: true, isLocal: false, collectionName: 'memos' }, 'mobile');
    const dialog = await open();
    await vi.waitFor(() => expect(fetches).toHaveLength(1));
    // The options go straight into the dialog. The request is never answered through
    // `updateValues`, so the field is still waiting for records when Enter is pressed.
    Object.assign(dialog, { values: ['Opening', 'Closing'] });
    await settled(dialog);
    await userEvent.click(dialog.shadowRoot!.querySelector('input')!);
    await userEvent.keyboard('Garden{Enter}');
    // Taking the first option would give "Opening" here.
    await vi.waitFor(() => expect(field.value).toBe('Garden'));
  });

  it('keeps a form waiting for what was chosen in a list that is still closing', async () => {
    const { field, open } = await draw({}, 'mobile');
    const dialog = await open();
    const modal = document.querySelector('zux-ion-modal') as ZuxIonModal;
    // Asked for before the tap, as the modal may begin to close as soon as an option is chosen.
    const isLeaving = modal.onWillDismiss();
    await tap(dialog, 'Tuesday');
    await isLeaving;
    expect(field.value ?? null).toBe(null);
    // The list has begun to close but the value is still empty. A form that read it now would lose
    // the choice, so `finishInput` has to wait until it has arrived.
    await field.finishInput();
    expect(field.value).toBe('Tuesday');
  });

  it('asks its owner for records, keeps their names, and stores their ids', async () => {
    const lyon = { _id: 'l', title: 'Lyon' };
    const { field, fetches, open, text } = await draw({ values: [], isLocal: false, idOnly: true, value: 'l' });
    await field.updateValues([lyon, { _id: 'p', title: 'Paris' }]);
    await settled(field);
    // The value is only the id "l". Its name comes from the records that the owner has sent.
    expect(text()).toBe('Lyon');
    const dialog = await open();
    // Only the last request is compared, because the field may have asked for the name of its
    // value before the list was opened.
    expect(fetches.at(-1)).toEqual({ search: null, appendData: false, currentPage: 0, pageSize: 20, tmpValues: field.values });
    await userEvent.fill(dialog.shadowRoot!.querySelector('input')!, 'gre');
    await vi.waitFor(() => expect(fetches.at(-1)).toMatchObject({ search: 'gre', currentPage: 0 }));
    // The search has found a record by something else than its title.
    await field.updateValues([{ _id: 'g', title: 'Isère' }]);
    await settled(dialog);
    // "Isère" does not contain "gre", so a list that filtered the answer again by title would have
    // dropped it.
    await tap(dialog, 'Isère');
    await vi.waitFor(() => expect(field.value).toBe('g'));
    await isClosed();
    // The form has chosen by itself.
    const before = fetches.length;
    // Paris came with the first answer, and its name is still known after the search, so "p" needs
    // no request. Nothing is known of "n", which makes the one request that is expected.
    for (const value of ['p', 'n']) {
      field.value = value;
      await settled(field);
    }
    expect(fetches.length).toBe(before + 1);
  });

  it('takes the first option by itself where it is asked to, once, and not as a change of the user', async () => {
    const seen: unknown[] = [];
    // Takes the place of the outer `draw` within this test. The listeners are part of the
    // template, so that they are there before the picker first asks or chooses.
    const draw = async (value: unknown) => {
      const field = await mount<ZuxFormAutocomplete>(html`
        <zux-form-autocomplete
          autoselect
          collectionName="catalogs"
          .isLocal=${false}
          .value=${value}
          @fetchData=${() => seen.push('asked')}
          @inputChanged=${({ target }: Event) => seen.push((target as ZuxFormAutocomplete).answersItself)}
        ></zux-form-autocomplete>
      `);
      await field.updateValues([{ _id: 'tools' }, { _id: 'toys' }]);
      return field;
    };
    const field = await draw(null);
    expect(field.value).toEqual({ _id: 'tools' });
    await field.selectValue(null);
    await field.updateValues([{ _id: 'toys' }]);
    // The entries of `seen` are in order: the request, the picker's own choice with
    // `answersItself` true, and the clearing with false. The second answer adds nothing, so a
    // cleared picker stays empty.
    expect([field.value, seen]).toEqual([null, ['asked', true, false]]);
    // A value that is already there is not replaced by the first option, "tools".
    expect((await draw({ _id: 'toys' })).value).toEqual({ _id: 'toys' });
  });

  it('tells how many groups are chosen when nobody can say which', async () => {
    const value = ['64b1f0a2c3d4e5f60718293a', '64b1f0a2c3d4e5f60718293b'];
    const { field, text } = await draw({
      values: [],
      isLocal: false,
      idOnly: true,
      multiple: true,
      collectionName: 'groups',
      value,
    });
    await field.failLoading();
    await settled(field);
    // `countPicked` would find none here, because groups known only by their ids are not counted,
    // and the title would be "SELECTGROUPS". After a failed loading the two ids themselves have to
    // be counted.
    expect(text()).toBe('SELECTEDGROUPS');
  });

  it('names the people of a group who are there, and nobody who has left', async () => {
    const [ann, left] = ['64b1f0a2c3d4e5f60718293a', '64b1f0a2c3d4e5f60718293b'];
    const shared = { values: [], isLocal: false, idOnly: true, multiple: true, collectionName: 'user', readonly: true };
    const { field } = await draw({ ...shared, value: [ann, left] });
    // The answer has a record for one of the two ids. The other must not appear as a tag with a
    // bare id.
    await field.updateValues([{ _id: ann, title: 'Ann' }]);
    await settled(field);
    const people = [...field.shadowRoot!.querySelectorAll('.tag')];
    expect(people.map(({ textContent }) => textContent?.trim())).toEqual(['Ann']);
  });

  it('waits no longer for the name of a record that is gone', async () => {
    const value = '64b1f0a2c3d4e5f60718293a';
    const { field, text } = await draw({ values: [], isLocal: false, idOnly: true, collectionName: 'catalogs', value });
    expect(text()).toBe('…');
    // An answer without the record that was asked for ends the waiting. The picker then falls back
    // from "…" to the title for one chosen entry.
    await field.updateValues([{ _id: '64b1f0a2c3d4e5f60718293b', title: 'Tools' }]);
    await settled(field);
    expect(text()).toBe('SELECTEDCATALOG');
  });

  it('takes a file from the computer without opening its list', async () => {
    const { field } = await draw({ values: [], isLocal: false, collectionName: 'files', multiple: true });
    const handed = vi.fn();
    field.addEventListener('fetchCustomData', ({ detail }: CustomEventInit) => handed(detail.files[0].name));
    const input = field.shadowRoot!.querySelector<HTMLInputElement>('input[type=file]')!;
    // Keeps the browser from opening its own file dialog, which the test could not operate.
    input.addEventListener('click', (event) => event.preventDefault());
    await userEvent.click(input.previousElementSibling!);
    // A `FileList` cannot be constructed, so the list is taken from a `DataTransfer`. Setting
    // `files` by script fires no event, hence the `change` below.
    const chosen = new DataTransfer();
    chosen.items.add(new File(['x'], 'plan.txt'));
    input.files = chosen.files;
    input.dispatchEvent(new Event('change'));
    await vi.waitFor(() => expect(handed).toHaveBeenCalledWith('plan.txt'));
    // Reads the value at the moment the upload is reported as done. A form that waits for
    // `uploading` must find the file in the value by then, not a moment later.
    const valueOnceUploaded = field.uploading?.then(() => field.value);
    await field.fileUploaded([{ _id: 'f', _filename: 'plan.txt' }]);
    expect(await valueOnceUploaded).toMatchObject([{ _id: 'f' }]);
    expect(document.querySelector('zux-form-autocomplete-dialog')).toBe(null);
  });

  it('offers everybody when it is opened again after a search', async () => {
    // The grid and the cards are loaded late, so the tests have to say where their elements come
    // from.
    registerElements({
      'zux-grid': () => import('@grid/zux-grid'),
      'zux-entity': () => import('@design-system/cards/zux-entity'),
    });
    // Twenty people fill exactly one page of 20. With a total of 90 the list is not complete, so a
    // next page could be asked for.
    const people = Array.from({ length: 20 }, (_, index) => ({ _id: `p${index}`, firstName: 'Ann', lastName: `Roy ${index}` }));
    const { field, fetches, open } = await draw({ values: [], isLocal: false, collectionName: 'user', multiple: true });
    const openGrid = async () => {
      const dialog = await open();
      return vi.waitUntil(() => dialog.shadowRoot!.querySelector<ZuxGridComponent>('zux-grid.hydrated'));
    };
    const list = await openGrid();
    await field.updateValues(people, false, 90);
    list.onSearch('zo');
    await field.updateValues([{ _id: 'z', firstName: 'Zoe', lastName: 'Roy' }], false, 1);
    await userEvent.keyboard('{Escape}');
    await isClosed();
    const again = await openGrid();
    // Neither Zoe from the last search nor the earlier page may be shown before the new answer has
    // come.
    expect(again.shown).toEqual([]);
    // Reaching the end of the list before the first page has come must not ask for the next page.
    const asked = fetches.length;
    again.paging.next(null);
    expect(fetches.slice(asked)).toEqual([]);
    await field.updateValues(people, false, 90);
    await vi.waitFor(() => expect(again.shown).toEqual(people));
    await userEvent.keyboard('{Escape}');
    await isClosed();
  });

  it('lists records as cards, and keeps what was found and chosen when the search is over', async () => {
    registerElements({
      'zux-grid': () => import('@grid/zux-grid'),
      'zux-entity': () => import('@design-system/cards/zux-entity'),
    });
    const person = (_id: string) => ({ _id, firstName: _id, lastName: 'Roy' });
    const { field, fetches, open } = await draw({
      values: [],
      isLocal: false,
      collectionName: 'user',
      multiple: true,
      idOnly: true,
      value: ['Ann'],
    });
    const firstPage = [person('Ann'), person('Bob')];
    // This answer gives the chosen id its name. The same page is sent again below, as the answer
    // to the request of the opened list.
    await field.updateValues(firstPage, false, 90);
    const dialog = await open();
    await field.updateValues(firstPage, false, 90);
    const list = await vi.waitUntil(() => dialog.shadowRoot!.querySelector<ZuxGridComponent>('zux-grid.hydrated'));
    const shown = async () => {
      await settled(dialog);
      return list.shown.map(({ _id }) => _id);
    };
    const asked = fetches.length;
    list.onSearch('zo');
    // Matching the whole array also proves that the search makes one request and no more.
    expect(fetches.slice(asked)).toMatchObject([{ search: 'zo', currentPage: 0, appendData: false }]);
    await field.updateValues([person('Zoe')], false, 1);
    // The grid has to show the result of the search first, otherwise `shown[0]` below would still
    // be Ann.
    await shown();
    list.onItemSelect(list.shown[0]);
    await vi.waitFor(() => expect(field.value).toEqual(['Ann', 'Zoe']));
    list.onSearch('');
    await field.updateValues(firstPage, false, 90);
    // Ann and Bob are the first page. Zoe is not on it, but was chosen during the search, so
    // `withFound` adds her at the end.
    expect(await shown()).toEqual(['Ann', 'Bob', 'Zoe']);
    // Ann and Zoe are chosen. Bob is only listed.
    expect(list.choosing.count).toBe(2);
  });

  // With none chosen, `multiple` decides between the first two titles; one chosen gives the third.
  // Of the three groups only "Tills" has a name, so the count is 1. A kind without words of its
  // own, such as "weekdays", falls back to "ITEM".
  it.each([
    ['users', true, [], 'SELECTUSERS'],
    ['user', true, ['a'], 'SELECTEDUSER'],
    ['groups', true, [{ title: 'Tills' }, '64b1f0a2c3d4e5f60718293a', '64b1f0a2c3d4e5f60718293b'], 'SELECTEDGROUP'],
    ['weekdays', false, [], 'SELECTITEM'],
  ])('has a title for %s (%s) of which %o are chosen', (type, multiple, chosen, title) => {
    expect(pickerTitle(type, multiple, chosen)).toBe(title);
  });
});
