/** The mark beside an answer in a game, which shows whether it is right. */
import { html } from 'lit';
import '@design-system/foundation/components/zux-icon';
import { translateKey } from '@helpers/texts';

export const renderMark = (isRight: boolean) => html`
  <zux-icon
    name=${isRight ? 'check' : 'cross'}
    color=${isRight ? 'success' : 'danger'}
    size="small"
    title=${translateKey(isRight ? 'CORRECT' : 'INCORRECT')}
  ></zux-icon>
`;
