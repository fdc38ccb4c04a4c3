/** The parts of the backend, in the order in which they start. */
import type { BackendModule } from './backend';
import { mediaModule } from './media/media.module';

export const modules: BackendModule[] = [mediaModule];
