/** The steps behind a tile or a page, as the editor of steps stores them. */
import type { CustomActionConfig } from '@models/custom-action-config.model';

export interface FlowNode {
  data?: { type?: string; title?: string; config?: CustomActionConfig | null } | null;
  outputs?: Record<string, { connections?: { node: string | number }[] } | undefined>;
}

/** By their ids, counted from 1: the first block says what starts the steps. */
export type FlowNodes = Record<string, FlowNode | undefined>;

/** Nearly all drawings have one part only. */
interface TileFlowGraph {
  drawflow?: Record<string, { data?: FlowNodes | null } | null> | null;
}

export type FlowStart = 'click' | 'itemselect';
export type FlowOutput = 'output_1' | 'output_2';

/** The steps of the first part that starts in the given way. */
export function findFirstFlowBlock(flow: unknown, start: FlowStart = 'click'): FlowNodes | undefined {
  const parts = Object.values((flow as TileFlowGraph | null | undefined)?.drawflow ?? {});
  return parts.find((part) => Object.values(part?.data ?? {}).some((node) => node?.data?.type === start))?.data ?? undefined;
}

/** The id of the block that follows an output; nothing if no block follows. */
export const getNextFlowBlock = (nodes: FlowNodes, id: string | number, output: FlowOutput = 'output_1'): string | undefined => {
  const node = nodes[id]?.outputs?.[output]?.connections?.[0]?.node;
  return node === undefined ? undefined : String(node);
};

/** Steps that pass on what they get; forms pass on their answers. */
const HANDING_ON = ['openform', 'openalert', 'openconfirm', 'openmodal'];

/** Which forms have their answers saved, and in which datasets. */
export function formsSavedIn(nodes: FlowNodes): { formRef: string; datasetId: string }[] {
  const follow = (id: string, passed: readonly string[]): string[] => {
    const { type = '', config } = nodes[id]?.data ?? {};
    if (passed.includes(id)) return [];
    if (type === 'savetodb') return config?.customModel ? [config.customModel._id] : [];
    return HANDING_ON.includes(type) ? after(id, [...passed, id]) : [];
  };
  const after = (id: string, passed: readonly string[]): string[] =>
    (['output_1', 'output_2'] as const).flatMap((output) => follow(getNextFlowBlock(nodes, id, output) ?? '', passed));
  return Object.entries(nodes).flatMap(([id, node]) => {
    const { type, config } = node?.data ?? {};
    const formRef = type === 'openform' ? config?.formRef : undefined;
    return formRef ? after(id, [id]).map((datasetId) => ({ formRef, datasetId })) : [];
  });
}
