export { jobProcedures as procedures } from '../features/jobs/jobs.module';
