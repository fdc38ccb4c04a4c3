/** The opened branches of a tree. A row is shown below each of its parents. */
import type { Row, TreeNode } from './grid-inputs';

interface Tree {
  /** The field with the ids of the parents; without it the list is no tree. */
  treeParentFieldName?: string;
  /** The rows of the top level. */
  readonly data: readonly Row[];
}

export class TreeBranches {
  /** The rows of each opened branch, by the id of its parent. */
  private rows = new Map<string, readonly Row[]>();
  private readonly routes = new Map<string, string[]>();

  constructor(
    private readonly tree: Tree,
    private readonly read: (route: string[]) => Promise<Row[]>,
    private readonly show: (rows: ReadonlyMap<string, readonly Row[]> | null) => void,
  ) {}

  async open(route: string[]): Promise<void> {
    const parent = route.at(-1);
    if (!parent) return;
    const rows = await this.read(route);
    this.routes.set(parent, route);
    this.place(new Map([...this.rows, [parent, rows]]));
  }

  /** Reads the opened branches again. */
  async renew(): Promise<void> {
    if (!this.tree.treeParentFieldName) return this.forget();
    const routes = [...this.routes];
    const found = await Promise.all(routes.map(([, route]) => this.read(route)));
    this.place(new Map(routes.map(([parent], at) => [parent, found[at]])));
  }

  forget(): void {
    const isTree = !!this.tree.treeParentFieldName;
    this.routes.clear();
    this.rows = new Map();
    this.show(isTree ? this.rows : null);
  }

  find(id: string): TreeNode | undefined {
    const top = this.tree.data.find((row) => row?._id === id);
    if (top) return { data: top, route: [id] };
    for (const [parent, rows] of this.rows) {
      const data = rows.find((row) => row._id === id);
      if (data) return { data, route: [...(this.routes.get(parent) ?? [parent]), id] };
    }
    return undefined;
  }

  /** Shows a new or changed row below its parents. Answers false for a row of the top level. */
  take(row: Row): boolean {
    const { treeParentFieldName: name, data } = this.tree;
    const parents = new Set(name ? (row[name] as string[] | null) : []);
    const isTop = !parents.size || data.some(({ _id }) => _id === row._id);
    if (!name) return false;
    this.change((rows, parent) => {
      const at = rows.findIndex(({ _id }) => _id === row._id);
      if (!parents.has(parent)) return at < 0 ? rows : rows.toSpliced(at, 1);
      return at < 0 ? [...rows, row] : rows.with(at, { ...row });
    });
    return !isTop;
  }

  remove(id: string): void {
    this.change((rows) => (rows.some(({ _id }) => _id === id) ? rows.filter(({ _id }) => _id !== id) : rows));
  }

  private change(by: (rows: readonly Row[], parent: string) => readonly Row[]): void {
    if (this.rows.size) this.place(new Map([...this.rows].map(([parent, rows]) => [parent, by(rows, parent)])));
  }

  private place(rows: Map<string, readonly Row[]>): void {
    this.rows = rows;
    this.show(rows);
  }
}
