import { Component } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { registerElements } from '@design-system/element-registry';
import { elements } from '../.generated/elements';

@Component({ selector: 'app-root', template: '' })
class AppRootComponent {}

registerElements(elements);
void bootstrapApplication(AppRootComponent);
