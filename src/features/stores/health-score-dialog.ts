import type { ScoreEvolution } from '@contract/stores';
import { loadElement } from '@design-system/element-registry';
import { presentModal } from '@design-system/foundation/overlays/presenters';

const DIALOG = 'zux-healthscore-dialog';

/** How the score has moved, and where the store stands among all. */
export async function showHealthscoreDialog(evolution: ScoreEvolution[]): Promise<void> {
  if (!evolution.length || !(await loadElement(DIALOG))) return;
  const dialog = Object.assign(document.createElement(DIALOG), { evolution });
  await presentModal(dialog, null, '', 'slideYEnterAnimation', 'slideYLeaveAnimation', true);
}
