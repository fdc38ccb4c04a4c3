/*
 * Starts the application: keys, design elements and cell renderers are set up first, the latter
 * two with functions that import their code when called, and Angular is bootstrapped only after
 * the promise of connectDevice resolves, so a rejection prevents it.
 */
import { bootstrapApplication } from '@angular/platform-browser';
import { connectDevice } from '@core/platform/native-bridge';
import { registerElementTable } from '@design-system/element-registry';
import { provideCellRenderers } from '@design-system/foundation/fields/cell-renderers';
import { keepComposingKeys } from '@helpers/composing';
import { AppComponent } from '@shell/root/app.component';
import { appConfig } from './app.providers';

// Must run before other code listens to keys.
keepComposingKeys(window);
registerElementTable(() => import('../.generated/elements').then((m) => m.elements));
provideCellRenderers(() => import('@grid/table/cell-content').then((m) => m.drawValue));
void connectDevice().then(() => bootstrapApplication(AppComponent, appConfig));
