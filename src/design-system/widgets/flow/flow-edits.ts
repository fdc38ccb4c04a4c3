/** Changes the blocks of a flow, in the form in which the graph library stores them. Each function returns new blocks. */
import type { Connection, DrawnNode } from 'drawflow';

export interface BlockData {
  type: string;
  title?: string;
  config?: object | null;
}

/** The blocks by their ids, which count from 1. The first block says what starts the flow. */
export type FlowBlocks = Record<string, DrawnNode & { data: BlockData }>;

interface StoredFlow {
  drawflow?: Record<string, { data?: Record<string, Partial<DrawnNode> | null> | null } | null> | null;
}

export interface OpenFlow {
  /** The name of the graph's part that holds the blocks; usually there is only one. */
  part: string;
  blocks: FlowBlocks;
}

const STARTS = ['click', 'itemselect'];
/** The distance between blocks, in pixels. */
const [COLUMN, ROW] = [264, 104];

export const isStart = ({ data }: { data: object }): boolean => STARTS.includes((data as BlockData).type);

/** A block that asks a question has an output for each answer. */
export const outputsOf = (type: string): string[] => (type === 'openconfirm' ? ['output_1', 'output_2'] : ['output_1']);

const connectionsOf = (node: Partial<DrawnNode>, output: string): Connection[] => node.outputs?.[output]?.connections ?? [];

/**
 * Reads a stored flow. Only what the blocks do and where they stand is taken over, and the rest is made anew: the graph
 * library would also draw markup that somebody has put into the record.
 */
export function openFlow(flow: unknown, start: string): OpenFlow {
  const parts = Object.entries((flow as StoredFlow | null | undefined)?.drawflow ?? {});
  const nodesOf = ([, part]: (typeof parts)[number]) => Object.values(part?.data ?? {}).filter((node) => !!node?.data);
  const withStart = parts.find((entry) => nodesOf(entry).some((node) => isStart({ data: node?.data ?? {} })));
  const [part = 'Home', stored] = withStart ?? parts.find((entry) => nodesOf(entry).length) ?? [];
  const known = Object.entries(stored?.data ?? {}).flatMap(([id, node]) =>
    node?.data && Number(id) > 0 ? [[id, node] as const] : [],
  );
  const blocks = Object.fromEntries(known.map(([id, node]) => [id, blockOf(Number(id), node)]));
  // Without a first block, the flow could never start.
  blocks['1'] ??= blockOf(1, { data: { type: start, title: start.toUpperCase(), config: { type: start } } });
  return { part, blocks: linked(blocks) };
}

/** Puts the blocks back into the stored flow; its other parts stay. */
export const closeFlow = (flow: unknown, { part, blocks }: OpenFlow): object => ({
  ...(flow as object | undefined),
  drawflow: { ...(flow as StoredFlow | null | undefined)?.drawflow, [part]: { data: blocks } },
});

function blockOf(id: number, { data, outputs, pos_x, pos_y }: Partial<DrawnNode>): FlowBlocks[string] {
  const { type } = data as BlockData;
  return {
    id,
    name: type,
    class: '',
    html: '',
    typenode: false,
    data: data as BlockData,
    inputs: {},
    outputs: Object.fromEntries(outputsOf(type).map((name) => [name, { connections: connectionsOf({ outputs }, name) }])),
    pos_x: Number(pos_x) || 0,
    pos_y: Number(pos_y) || 0,
  };
}

/** Connects blocks in both directions, and removes connections to blocks that no longer exist. */
function linked(blocks: FlowBlocks): FlowBlocks {
  const entries = Object.values(blocks).map((block) => {
    const outputs = Object.entries(block.outputs).map(([name, { connections }]) => {
      const next = connections.map(({ node }) => String(node)).find((node) => node in blocks && !isStart(blocks[node]));
      return [name, { connections: next ? [{ node: next, output: 'input_1' }] : [] }] as const;
    });
    return { ...block, outputs: Object.fromEntries(outputs) };
  });
  const before = (id: string): Connection[] =>
    entries.flatMap(({ id: from, outputs }) =>
      Object.entries(outputs)
        .filter(([, { connections }]) => connections[0]?.node === id)
        .map(([input]) => ({ node: String(from), input })),
    );
  return Object.fromEntries(
    entries.map((block) => {
      const id = String(block.id);
      const inputs: DrawnNode['inputs'] = isStart(block) ? {} : { input_1: { connections: before(id) } };
      return [id, { ...block, inputs }];
    }),
  );
}

const nextOf = (block: DrawnNode, output: string): string | undefined => connectionsOf(block, output)[0]?.node;

/**
 * Adds a block below `after`, as its next one; the former next block follows the new one. After a question, the first free
 * output is used.
 */
export function addBlock(blocks: FlowBlocks, data: BlockData, after = lastOf(blocks)): { blocks: FlowBlocks; id: string } {
  const id = String(Math.max(...Object.keys(blocks).map(Number)) + 1);
  const previous = blocks[after];
  const names = Object.keys(previous.outputs);
  const output = names.find((name) => !nextOf(previous, name)) ?? names[0];
  const next = nextOf(previous, output);
  const place = { pos_x: previous.pos_x + names.indexOf(output) * COLUMN, pos_y: previous.pos_y + ROW };
  const to = (node?: string) => ({ connections: node ? [{ node }] : [] });
  const isBelow = ({ pos_y }: DrawnNode): boolean => next !== undefined && pos_y > previous.pos_y;
  const others = Object.values(blocks).map((block) => [
    String(block.id),
    isBelow(block) ? { ...block, pos_y: block.pos_y + ROW } : block,
  ]);
  return {
    id,
    blocks: linked({
      ...(Object.fromEntries(others) as FlowBlocks),
      [after]: { ...previous, outputs: { ...previous.outputs, [output]: to(id) } },
      [id]: blockOf(Number(id), { data, ...place, outputs: { output_1: to(next) } }),
    }),
  };
}

/** Removes a block and connects the one before it with the one after it. The first block always stays. */
export function removeBlock(blocks: FlowBlocks, id: string): FlowBlocks {
  const { [id]: gone, ...others } = blocks;
  if (!gone || isStart(gone)) return blocks;
  const next = connectionsOf(gone, 'output_1');
  const bridged = Object.entries(others).map(([key, block]) => {
    const outputs = Object.entries(block.outputs).map(([name, output]) => [
      name,
      output.connections[0]?.node === id ? { connections: next } : output,
    ]);
    return [key, { ...block, outputs: Object.fromEntries(outputs) as DrawnNode['outputs'] }];
  });
  return linked(Object.fromEntries(bridged) as FlowBlocks);
}

/** The last block on the way that begins at the first one. */
function lastOf(blocks: FlowBlocks): string {
  const seen = new Set<string>();
  let id = '1';
  for (let next: string | undefined = id; next && !seen.has(next); next = nextOf(blocks[id], 'output_1')) {
    id = next;
    seen.add(id);
  }
  return id;
}
