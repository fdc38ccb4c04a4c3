/** The workshop: every element of the design system with its examples. The page shows them in frames of itself. */
import '../styles.css';
import './workshop.css';

const { showPage } = await (location.search ? import('./frame') : import('./workshop'));
await showPage();
