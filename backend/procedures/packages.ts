export { packageProcedures as procedures } from '../packages/packages.module';
