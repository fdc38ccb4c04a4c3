/** The steps behind a tile or a page, as the editor of graphs stores them. */
import type { CustomActionConfig } from '@models/custom-action-config.model';

export interface FlowNode {
  data?: { type?: string; title?: string; config?: CustomActionConfig | null } | null;
  outputs?: Record<string, { connections?: { node: string | number }[] } | undefined>;
}

/** By their ids, counted from 1: the first one says what starts them. */
export type FlowNodes = Record<string, FlowNode | undefined>;

/** In one part of the graph as a rule. */
interface TileFlowGraph {
  drawflow?: Record<string, { data?: FlowNodes | null } | null> | null;
}

export type FlowStart = 'click' | 'itemselect';
export type FlowOutput = 'output_1' | 'output_2';

/** The steps of the first part that begins in this way. */
export function findFirstFlowBlock(flow: unknown, start: FlowStart = 'click'): FlowNodes | undefined {
  const parts = Object.values((flow as TileFlowGraph | null | undefined)?.drawflow ?? {});
  return parts.find((part) => Object.values(part?.data ?? {}).some((node) => node?.data?.type === start))?.data ?? undefined;
}

/** Nothing when the output leads nowhere. */
export const getNextFlowBlock = (nodes: FlowNodes, id: string | number, output: FlowOutput = 'output_1'): string | undefined => {
  const node = nodes[id]?.outputs?.[output]?.connections?.[0]?.node;
  return node === undefined ? undefined : String(node);
};
