export { AppConfigurationPageComponent } from './console.page';
