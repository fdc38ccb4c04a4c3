/** The tip that shows a line of a row in full. All rows share one. */
import { TooltipBox } from '../../widgets/tooltip-box';

let current: TooltipBox | undefined;

export function tipOf(line: HTMLElement): void {
  if (current?.reference === line || !line.matches(':hover')) return;
  current?.destroy();
  const box = new TooltipBox(line, () => ({
    placement: 'bottom',
    trigger: 'hover',
    delay: [1500, 0],
    hideOnClick: true,
    theme: 'small',
    maxWidth: window.innerWidth * 0.8,
    draw: (content) => (content.textContent = line.textContent.trim()),
  }));
  current = box;
  // The pointer was on the line before the tip began to listen.
  line.dispatchEvent(new MouseEvent('mouseenter'));
}
