/** Reads the manifest of a course package: its name, and which pages to open in which order. */
import { SaxesParser, type SaxesTagPlain } from 'saxes';

export interface PackageItem {
  title: string;
  /** The path of the page within the package, with its parameters. */
  href: string;
}

export interface Manifest {
  title: string;
  /** Which of the two standards the package uses to talk to its player. */
  version: '1.2' | '2004';
  items: PackageItem[];
}

const [LONGEST_TITLE, LONGEST_ADDRESS] = [300, 2000];
const MOST_ITEMS = 500;

interface Node {
  name: string;
  attributes: Record<string, string>;
  children: Node[];
  text: string;
}

/** Reads the manifest; fails when it is no XML. */
export function readManifest(text: string): Manifest {
  const root = treeOf(text);
  const organizations = all(root, 'organizations')[0];
  const known = organizations ? all(organizations, 'organization') : [];
  // Without a match for the default, the first organization counts.
  const organization =
    known.find(({ attributes }) => attributes['identifier'] === organizations?.attributes['default']) ?? known[0];
  const resources = all(root, 'resources')[0];
  const base = (node: Node | undefined): string => node?.attributes['base'] ?? '';
  const addresses = new Map(
    (resources?.children ?? []).flatMap((resource) => {
      const { identifier, href } = resource.attributes;
      const address = `${base(root)}${base(resources)}${base(resource)}${href}`;
      // A missing href has become the word "undefined" in the address above, so the test of href
      // here keeps such entries out.
      return identifier && href && address.length <= LONGEST_ADDRESS ? [[identifier, address] as const] : [];
    }),
  );
  // Nested items come out flat, in reading order. A mere heading refers to no resource, finds no
  // address and drops out.
  const items = (organization ? all(organization, 'item') : []).flatMap((item): PackageItem[] => {
    const { identifierref, parameters = '' } = item.attributes;
    const href = addresses.get(identifierref ?? '');
    return href && parameters.length <= LONGEST_ADDRESS ? [{ title: titleOf(item), href: withParameters(href, parameters) }] : [];
  });
  // Some packages name only the page to open, without an order.
  if (!items.length) for (const href of [...addresses.values()].slice(0, 1)) items.push({ title: '', href });
  // A missing version counts as 1.2. Of those given, 1.0 to 1.2 become "1.2" and all else, such as
  // "CAM 1.3", becomes "2004".
  const version = all(root, 'schemaversion')[0]?.text.trim() ?? '1.2';
  return {
    title: (organization && titleOf(organization)) || 'Course',
    version: /^1\.[0-2]$/.test(version) ? '1.2' : '2004',
    items: items.slice(0, MOST_ITEMS),
  };
}

/**
 * Looks at direct children only, so an untitled organization does not take the title of its first
 * item.
 */
const titleOf = ({ children }: Node): string =>
  (children.find(({ name }) => name === 'title')?.text ?? '').trim().slice(0, LONGEST_TITLE);

/**
 * "a=1" turns "page.html?x=2" into "page.html?x=2&a=1", while "#end" is appended as it stands.
 */
const withParameters = (href: string, parameters: string): string =>
  parameters ? href + (/^[?#]/.test(parameters) ? '' : href.includes('?') ? '&' : '?') + parameters : href;

/**
 * Adds each match before those within it, all to one shared list, which keeps the order of the
 * document.
 */
function all(node: Node, name: string, found: Node[] = []): Node[] {
  for (const child of node.children) {
    if (child.name === name) found.push(child);
    all(child, name, found);
  }
  return found;
}

/**
 * Without a colon `indexOf` gives -1, so the slice starts at 0 and keeps the whole name;
 * "xml:base" becomes "base".
 */
const withoutPrefix = (name: string): string => name.slice(name.indexOf(':') + 1);
/** No manifest nests its elements as deep as this. */
const DEEPEST = 100;

function treeOf(text: string): Node {
  const root: Node = { name: '', attributes: {}, children: [], text: '' };
  // The elements not yet closed, innermost last. The nameless root at the bottom receives the
  // document's own element.
  const open = [root];
  const parser = new SaxesParser();
  parser.on('error', (error) => {
    throw error;
  });
  parser.on('opentag', ({ name, attributes }: SaxesTagPlain) => {
    // The nameless root counts too, so the hundredth level still passes and the next one throws.
    // This also bounds the recursion of `all`.
    if (open.length > DEEPEST) throw new Error('The manifest is nested too deeply');
    const own = Object.entries(attributes).map(([key, value]) => [withoutPrefix(key), value]);
    const node: Node = { name: withoutPrefix(name), attributes: Object.fromEntries(own), children: [], text: '' };
    open.at(-1)?.children.push(node);
    open.push(node);
  });
  const take = (more: string): void => {
    const node = open.at(-1);
    if (node) node.text += more;
  };
  parser.on('text', take);
  parser.on('cdata', take);
  parser.on('closetag', () => void open.pop());
  parser.write(text).close();
  return root.children[0] ?? root;
}
