/** The parts of the backend, in the order in which they start. */
import type { BackendModule } from './backend';

export const modules: BackendModule[] = [];
