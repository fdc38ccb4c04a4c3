export { documentProcedures as procedures } from '../media/documents.module';
