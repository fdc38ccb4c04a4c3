/*
 * Checks the models by their text, without running them: the index must import each model file,
 * and no class name or collection may occur twice.
 */
import { readdirSync, readFileSync } from 'node:fs';

const FOLDER = 'src/models';
const files = readdirSync(FOLDER).filter((name) => name.endsWith('.model.ts'));
const read = (name: string): string => readFileSync(`${FOLDER}/${name}`, 'utf8');
/**
 * The options may span lines and end at the first `)` before a line break. A model without the
 * attribute adds nothing, so the list can be shorter than `files`.
 */
const declared = (attribute: string): string[] =>
  files
    .flatMap((name) => [...read(name).matchAll(/@Model\((.*?)\)\n/gs)].map(([, options]) => options))
    .flatMap((options) => options.match(new RegExp(`${attribute}: '(\\w+)'`))?.[1] ?? []);
/**
 * Gives the second and later occurrences: `a, b, a` gives `a`.
 */
const repeated = (names: string[]): string[] => names.filter((name, index) => names.indexOf(name) !== index);

describe('models', () => {
  it('are all registered by the index', () => {
    const imported = [...read('index.ts').matchAll(/^import '\.\/(.*)';$/gm)].map(([, name]) => `${name}.ts`);
    expect(imported.sort()).toEqual(files.sort());
  });

  it('have a class name and a collection of their own', () => {
    expect(declared('className').length).toBe(files.length);
    expect(repeated(declared('className'))).toEqual([]);
    expect(repeated(declared('collectionName'))).toEqual([]);
  });
});
