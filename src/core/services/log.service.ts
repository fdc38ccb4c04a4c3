/** The client's only way to the console. */
/* eslint-disable no-console */
import { Injectable, inject } from '@angular/core';
import { CoreConfigService } from './core-config.service';

@Injectable({ providedIn: 'root' })
export class LogService {
  private readonly coreConfig = inject(CoreConfigService);

  /** Writes to the console in development only. */
  log(message: unknown, ...details: unknown[]): void {
    if (this.coreConfig.getMode() === 'dev') console.log(message, ...details);
  }

  error(message: unknown, ...details: unknown[]): void {
    if (this.coreConfig.getMode() === 'dev') console.error(message, ...details);
  }

  forceLog(message: unknown, ...details: unknown[]): void {
    console.log(message, ...details);
  }

  alert(message: string): void {
    window.alert(message);
  }
}
