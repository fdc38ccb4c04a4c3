/*
 * Checks the functions that change a flow without any drawing, by writing the connections of all
 * blocks as one short text.
 */
import { type FlowBlocks, addBlock, closeFlow, openFlow, removeBlock } from './flow-edits';

const step = (type: string) => ({ type, title: type });
/**
 * Writes `id>next` for each block, with a comma between outputs and '-' for a free one: '3>4,-' is
 * a question whose second answer leads nowhere.
 */
const ways = (blocks: FlowBlocks): string =>
  Object.values(blocks)
    .map(({ id, outputs }) => `${id}>${Object.values(outputs).map(({ connections }) => connections[0]?.node ?? '-')}`)
    .join(' ');

it('makes a flow block by block, with a way for each answer', () => {
  let { blocks } = openFlow(undefined, 'click');
  for (const type of ['openscan', 'openconfirm', 'openform']) ({ blocks } = addBlock(blocks, step(type)));
  expect(ways(blocks)).toBe('1>2 2>3 3>4,- 4>-');
  ({ blocks } = addBlock(blocks, step('openalert'), '3'));
  expect(ways(blocks)).toBe('1>2 2>3 3>4,5 4>- 5>-');
  // Adds a block between two others.
  ({ blocks } = addBlock(blocks, step('fetchdata'), '2'));
  // Block 2 led to 3, so the new block 6 takes that place and leads on to 3.
  expect(ways(blocks)).toBe('1>2 2>6 3>4,5 4>- 5>- 6>3');
  // Without 6, block 2 leads to 3 again. Without 3, it leads to 4, the first answer; 5 stays, but
  // nothing leads to it.
  expect(ways(removeBlock(removeBlock(blocks, '6'), '3'))).toBe('1>2 2>4 4>- 5>-');
  // The same object comes back, by which the element sees that nothing has changed.
  expect(removeBlock(blocks, '1')).toBe(blocks);
});

it('takes over neither markup nor lines to nowhere from a stored flow, and gives it a start', () => {
  const markup = '<img src=x onerror=alert(1)>';
  const node = {
    html: markup,
    class: markup,
    typenode: true,
    data: step('openscan'),
    outputs: { output_1: { connections: [{ node: '9' }] } },
  };
  const flow = { drawflow: { Other: { data: {} }, Home: { data: { 2: node, 3: null } } } };
  const open = openFlow(flow, 'itemselect');
  const closed = JSON.stringify(closeFlow(flow, open));
  expect(closed).not.toContain('onerror');
  // The line to the unknown block 9 is gone, the empty block 3 is skipped, and block 1 is made.
  expect(ways(open.blocks)).toBe('1>- 2>-');
  expect(open.blocks['1'].data.type).toBe('itemselect');
});
