export { jobProcedures as procedures } from '../jobs.module';
