import { bootstrapApplication } from '@angular/platform-browser';
import { connectDevice } from '@core/platform/native-bridge';
import { registerElementTable } from '@design-system/element-registry';
import { AppComponent } from '@shell/root/app.component';
import { appConfig } from './app.providers';

registerElementTable(() => import('../.generated/elements').then((m) => m.elements));
void connectDevice().then(() => bootstrapApplication(AppComponent, appConfig));
