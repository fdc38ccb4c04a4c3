export { packageProcedures as procedures } from '../features/packages/packages.module';
