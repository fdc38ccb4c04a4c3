export { viewProcedures as procedures } from '../outside/business-views.module';
