/** How games show, beside an answer, whether it was right. */
import { html } from 'lit';
import '@design-system/foundation/components/zux-icon';
import { translateKey } from '@design-system/foundation/helpers/texts';

export const renderMark = (isRight: boolean) => html`
  <zux-icon
    name=${isRight ? 'check' : 'cross'}
    color=${isRight ? 'success' : 'danger'}
    size="small"
    title=${translateKey(isRight ? 'CORRECT' : 'INCORRECT')}
  ></zux-icon>
`;
