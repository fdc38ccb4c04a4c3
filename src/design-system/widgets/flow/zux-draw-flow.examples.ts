/*
 * Shows a flow with a question in it, built once when the module loads.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import { addBlock, closeFlow, openFlow } from './flow-edits';
import './zux-draw-flow';

const flow = openFlow(undefined, 'click');
// Each block goes to the end, so 'savetodb' follows the first answer of the question.
for (const type of ['openscan', 'openconfirm', 'savetodb']) flow.blocks = addBlock(flow.blocks, { type }).blocks;

export default examples('zux-draw-flow', {
  'Scan, ask and save': () => html`
    <zux-draw-flow style="height: 30rem" .config=${closeFlow(undefined, flow)}></zux-draw-flow>
  `,
});
