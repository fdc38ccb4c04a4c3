import { bootstrapApplication } from '@angular/platform-browser';
import { registerElements } from '@design-system/element-registry';
import { AppComponent } from '@shell/root/app.component';
import { elements } from '../.generated/elements';
import { appConfig } from './app.providers';

registerElements(elements);
void bootstrapApplication(AppComponent, appConfig);
