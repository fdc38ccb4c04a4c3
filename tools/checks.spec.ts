/*
 * Runs the checking scripts as real processes on a small faulty project and compares what they
 * print with exact lists. `FILES` maps relative paths to contents; these are written once into a
 * temporary folder, which the three tests share and only read. Each test starts a script through
 * `run` with that folder as working directory. Because the lists are compared whole and in order,
 * they also prove that the correct code among the faults raises no complaint. Relative names are
 * resolved from the directory where the tests start, so that must be the project's root.
 */
import { spawnSync } from 'node:child_process';
import { cpSync, mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join, resolve } from 'node:path';

/** A small project that has one fault of each kind. */
const FILES = {
  'src/design-system/zux-base.ts': `
    import { LitElement } from 'lit';
    import { property } from 'lit/decorators.js';
    export class ZuxBase extends LitElement {
      @property({ type: Boolean }) readonly = false;
      emit(name: string) { this.dispatchEvent(new CustomEvent(name)); }
    }`,
  'src/design-system/zux-tag.ts': `
    import { html } from 'lit';
    import { customElement, property } from 'lit/decorators.js';
    import { ZuxBase } from '@design-system/zux-base';
    @customElement('zux-tag')
    export class ZuxTag extends ZuxBase {
      @property() text = '';
      @property() size: 'small' | 'big' = 'big';
      @property({ attribute: false }) rows: string[] = [];
      close() { this.emit('tagClosed'); }
    }
    export const sound = (rows: string[]) => html\`
      <zux-tag class="a" text="x > y" size="small" ?readonly=\${true} .rows=\${rows} @tagClosed=\${close} @click=\${close}></zux-tag>\`;
    export const faulty = html\`\${1}
      <zux-tga></zux-tga>
      <zux-tag rows="1"></zux-tag> <zux-tag size="huge"></zux-tag> <zux-tag .row=\${[]}></zux-tag>
      <zux-tag .rows=\${[1]}></zux-tag> <zux-tag @closed=\${close}></zux-tag>\`;`,
  'src/features/stores/stores.web.html': `
    <zux-tag #tag [text]="a > b ? 'A' : 'B'" [class.on]="true" (tagClosed)="close()" size="big" />
    <zux-tag [txt]="title" (closed)="close()">{{ 'STORES' | translate }}{{ (open ? 'OPEN' : 'SHUT') | translate }}</zux-tag>`,
  'src/features/stores/texts.en.json': '{ "STORES": "Stores", "OPEN": "Open", "SAVE": "Save" }',
  'src/features/stores/texts.fr.json': '{ "STORES": "Magasins" }',
  'src/features/stores/stores.ts': `import '../news/news';\nimport '@design-system/zux-tag';`,
  'src/features/news/news.page.ts': `
    abstract class NewsBase { @Input() heading = ''; }
    @Component({ selector: 'app-news', template: \`
      <app-news [heading]="'READ' | translate" [headign]="1" [hidden]="true" [open]="1" />\` })
    export class NewsPage extends NewsBase { readonly open = input(false); isShown = true; }
    export const SHARED_TEMPLATE = '<app-news [open]="$any(news)" />';`,
  'src/features/news/news.service.ts': `
    import { Subject, of, type Observable } from 'rxjs';
    const sent = new Subject<number>();
    const send = (): Observable<number> => of(1);
    const whenDone = (work: () => void): void => work();
    export async function publish(isNew: boolean): Promise<void> {
      void send();
      if (isNew) isNew && send();
      whenDone(() => send());
      send().subscribe();
      whenDone(() => send().subscribe());
      sent.next(await Promise.resolve(1));
    }`,
  'src/features/news/news.html': '<zux-tag></zux-tag>',
  'src/features/news/news.ts': `translateKey(isNew ? 'CREATE' : 'SAVE'); export {};`,
  'src/features/news/texts.en.json': '{ "SAVE": "Store" }',
  'src/models/user.model.ts': `
    import '@features/news/news';
    import './group.model';
    class User { @Field('User', { type: 'text' }) city?: string; @Field('User', { title: 'OPEN' }) open?: boolean; }`,
  'src/models/group.model.ts': `import './user.model';`,
  'backend/database/names.ts': `import '../records/writer';`,
  'backend/records/writer.ts': `import type {} from '../start/server'; export {};`,
  'backend/start/server.ts': `import '../records/writer';`,
};

describe('the checks of the house', () => {
  // Created while the suite is being set up, before any hook runs, so that `run` and both hooks
  // can use the same path.
  const folder = mkdtempSync(join(tmpdir(), 'checks-'));
  const run = (script: string, ...args: string[]): string[] => {
    // `resolve` turns the script into an absolute path before the working directory changes, so
    // the project's own script runs, while the relative paths it uses lead into the small project.
    // A failing exit code doesn't throw here and isn't looked at: only the printed lines count.
    const { stdout, stderr } = spawnSync(process.execPath, [resolve(script), ...args], { cwd: folder, encoding: 'utf8' });
    // Everything from stdout comes before everything from stderr, whatever the order in which it
    // was printed. Empty lines are dropped.
    return `${stdout}${stderr}`.split('\n').filter(Boolean);
  };

  beforeAll(() => {
    for (const [path, text] of Object.entries(FILES)) {
      mkdirSync(dirname(join(folder, path)), { recursive: true });
      writeFileSync(join(folder, path), text);
    }
    // The import check names its rules as `tools/import-rules.cjs`, relative to the working
    // directory, so the folder needs its own copy of `tools`.
    for (const name of ['tsconfig.json', 'tsconfig.node.json', 'tools']) cpSync(name, join(folder, name), { recursive: true });
    // Lets the imports of `lit` and `rxjs` in the small project lead to the installed packages
    // without copying them.
    symlinkSync(resolve('node_modules'), join(folder, 'node_modules'));
  });
  // Removes the link to `node_modules` itself, not the packages behind it.
  afterAll(() => rmSync(folder, { recursive: true }));

  it('find what templates ask of elements in vain', () => {
    expect(run('tools/check-elements.mjs')).toEqual([
      'src/design-system/zux-tag.ts:15 There is no element <zux-tga>',
      'src/design-system/zux-tag.ts:16 <zux-tag> has no attribute "rows"',
      'src/design-system/zux-tag.ts:16 <zux-tag> takes no "huge" as "size"',
      'src/design-system/zux-tag.ts:16 <zux-tag> has no property "row"',
      'src/design-system/zux-tag.ts:17 <zux-tag> takes string[] as "rows", not number[]',
      'src/design-system/zux-tag.ts:17 <zux-tag> raises no event "closed"',
      'src/features/news/news.html:1 <zux-tag> is not imported',
      'src/features/news/news.page.ts:4 <app-news> has no input "headign"',
      expect.stringContaining('src/features/news/news.page.ts:6 $any() hides mistakes'),
      ...[7, 8, 9].map(
        (line) => `src/features/news/news.service.ts:${line} Nobody subscribes to this Observable: it does nothing`,
      ),
      'src/features/stores/stores.web.html:3 <zux-tag> has no property "txt"',
      'src/features/stores/stores.web.html:3 <zux-tag> raises no event "closed"',
    ]);
  });

  it('find texts that are missing or given twice', () => {
    // Keys are also found inside conditions: of `isNew ? 'CREATE' : 'SAVE'` only CREATE is
    // reported, as SAVE has an English text. CITY comes from the field `city`, which has no title,
    // while `open` names OPEN, which exists. SAVE stands in two English files, yet its missing
    // French text is reported once.
    expect(run('tools/texts.mjs')).toEqual([
      'SAVE has two texts: "Store" in src/features/news/texts.en.json and "Save" in src/features/stores/texts.en.json',
      'SAVE stands in src/features/news/texts.en.json but not in "fr"',
      'OPEN stands in src/features/stores/texts.en.json but not in "fr"',
      'READ is used in src/features/news/news.page.ts but has no English text',
      'CREATE is used in src/features/news/news.ts but has no English text',
      'SHUT is used in src/features/stores/stores.web.html but has no English text',
      'CITY is used in src/models/user.model.ts but has no English text',
    ]);
  });

  it('find imports that lead upwards, in a circle or to another feature', () => {
    const cruise = 'node_modules/dependency-cruiser/bin/dependency-cruise.mjs';
    const found = run(cruise, 'src', 'backend', '--config', 'tools/import-rules.cjs');
    // Trimming comes first because `startsWith` would miss indented lines. The replacement cuts a
    // number off the end of a rule's name, so `upwards-2:` would become `upwards:`. The filter
    // drops summaries and the further lines of a circle, which is why the expected circle ends at
    // its arrow.
    const errors = found.map((line) => line.trim().replace(/-\d+:/, ':')).filter((line) => line.startsWith('error'));
    // The two models import each other, but their circle is listed once. `writer.ts` and
    // `server.ts` also refer to each other, but one of these imports is `import type`, and no
    // error is expected for it.
    expect(errors).toEqual([
      'error upwards-in-backend: backend/database/names.ts → backend/records/writer.ts',
      'error upwards: src/models/user.model.ts → src/features/news/news.ts',
      'error feature-to-feature: src/features/stores/stores.ts → src/features/news/news.ts',
      'error circle: src/models/group.model.ts →',
    ]);
  });
});
