import type { ScoreEvolution } from '@contract/stores';
import { loadElement } from '@design-system/element-registry';
import { presentModal } from '@design-system/foundation/overlays/presenters';

const DIALOG = 'zux-healthscore-dialog';

/** Shows how the health score of a store has changed, and how it compares with those of all stores. */
export async function showHealthscoreDialog(evolution: ScoreEvolution[]): Promise<void> {
  if (!evolution.length || !(await loadElement(DIALOG))) return;
  const dialog = Object.assign(document.createElement(DIALOG), { evolution });
  await presentModal(dialog, null, '', 'slideYEnterAnimation', 'slideYLeaveAnimation', true);
}
