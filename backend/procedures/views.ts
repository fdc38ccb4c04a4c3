export { viewProcedures as procedures } from '../features/outside/business-views.module';
