/** What the operator does with whole tenants, and administrators with the backups of theirs. */
import { administrationRoutes } from '@contract/routes';
import type { LocalAccounts } from '../../accounts/accounts';
import type { BackendModule, Caller, JobKind, JobOutput } from '../../backend';
import { every } from '../../work/clocks';
import type { LocalDatabase } from '../../database/database';
import { forbidden, invalid, notFound } from '../../http/errors';
import { FileStore } from '../../media/file-store';
import { instantOf } from '../../query/values';
import { checkShape } from '../../http/shapes';
import { linkRunningQueues } from '../waitlist/store-links';
import { Backups } from './backups';
import { copyTenant } from './copy-tenant';
import { forgetDeletedPeople } from './deleted-people';
import { moveDemoTo } from './demo-day';
import { restoreBackup } from './restore-backup';
import { deleteGrowing, keptOf, type Progress, stepsOf, tenantNamed } from './tenant-records';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

/**
 * The returned module registers its routes and clocks when start is called. Each handler checks
 * shape, rights and dates before any work begins, so a refusal reaches the caller as the answer to
 * his request. Copying, shifting and deleting then go on as jobs, while listing and restoring
 * answer directly.
 */
export const tenantsModule = (accounts: LocalAccounts, database: LocalDatabase): BackendModule => ({
  name: 'tenants',
  start(backend) {
    const { serve, settings } = backend;
    const files = new FileStore(settings.dataDir);
    const backups = new Backups(settings.dataDir, database, files);
    // One queue is shared by the jobs, by restoring and by the clock for backups, so none of these
    // sees a tenant half written by another. Listing backups and forgetting deleted people do not
    // wait in it.
    const inTurn = oneAfterAnother();
    /** At home, the operator sees the backups of all companies, also of those that are gone. Elsewhere he acts for one. */
    const backupsFor = ({ isOperator, userId, tenantId }: Caller) => {
      // While the operator acts for another tenant, his session names that tenant and his stored
      // account still names his own, so the two differ and he gets one tenant's backups. Undefined
      // asks for the backups of all.
      const isAtHome = isOperator && database.collection('user').get(userId)?._tenantRef === tenantId;
      return backups.list(isAtHome ? undefined : tenantId);
    };

    // The job exists at once, but its work waits until earlier work in the queue has ended. The
    // number which the work returns becomes data.count of the output.
    const startJob = (caller: Caller, kind: JobKind, work: (progress: Progress) => Promise<number>) =>
      backend.jobs.start(caller, kind, async (progress): Promise<JobOutput> => {
        const count = await inTurn(() => work(progress));
        return { data: { count }, errors: [] };
      });

    serve(administrationRoutes.copyTenant, (body, { caller }) => {
      checkShape(body, { copyFromId: 'text', copyToId: 'text' });
      checkOperator(caller);
      const { copyFromId: from, copyToId: to } = body;
      if (from === to) throw invalid('A tenant is not copied into itself');
      // Called for its error alone: an unknown source is refused here, before a job is started.
      tenantNamed(database, from);
      // Only the target has to be unprotected, as it is the one written to. A protected tenant can
      // still serve as the source.
      checkUnprotected(database, to);
      const dates = { startingDate: dateOf(body.startingDate), targetDate: dateOf(body.targetDate) };
      const by = { userId: caller.userId, operation: 'copyTenant' };
      const stores = { settings, database, files };
      return startJob(caller, 'copyTenant', async (progress) => {
        const count = await copyTenant(stores, { from, to, ...dates }, by, progress);
        // Copied stores still carry the queue links of the original. This must come after the copy
        // and within the same turn, so that the job ends only when the new stores have links of
        // their own.
        await linkRunningQueues(backend);
        return count;
      });
    });

    serve(administrationRoutes.shiftTenantDates, (body, { caller }) => {
      checkShape(body, { tenantId: 'text' });
      checkOperator(caller);
      checkUnprotected(database, body.tenantId);
      const target = dateOf(body.targetDate) ?? new Date();
      const by = { userId: caller.userId, operation: 'shiftDates' };
      return startJob(caller, 'shiftDates', (progress) => moveDemoTo(database, body.tenantId, target, by, progress));
    });

    serve(administrationRoutes.deleteTenant, (body, { caller }) => {
      checkShape(body, { deleteTenantId: 'text' });
      checkOperator(caller);
      const { deleteTenantId: tenantId } = body;
      checkUnprotected(database, tenantId);
      // The session's tenant and the stored one differ while the operator acts for somebody else.
      // Neither may be deleted, as the first is in use and the second holds his own account.
      const home = database.collection('user').get(caller.userId)?._tenantRef;
      if (tenantId === caller.tenantId || tenantId === home) throw forbidden('You are signed in to this tenant');
      return startJob(caller, 'clearTenant', async (progress) => {
        const [saving, deleting, forgetting] = stepsOf(progress, 1, 2, 2);
        // The backup comes before any deletion, so when it fails the job ends with the tenant
        // whole. The tenant is looked up anew because work ahead in the queue may have removed it
        // since the request was checked.
        await backups.make(tenantNamed(database, tenantId), saving);
        // What is too much to be deleted at once goes first: when that is broken off, the tenant is still there to be deleted again.
        const finished = await deleteGrowing(database, tenantId);
        // A change with a before and no after is a deletion. All of them are gathered first and go
        // into a single commit.
        const gone = [...keptOf(database, tenantNamed(database, tenantId))].flatMap(([name, records]) =>
          records.map((before) => ({ collection: database.stored(name), before, by: { userId: caller.userId } })),
        );
        await database.commit(gone, deleting);
        // Somebody may have worked there until his account was gone.
        await deleteGrowing(database, tenantId);
        await database.messages.forget(tenantId);
        // This follows the commit, so that history left by the deletion itself is covered too.
        await database.forgetHistoryOf(tenantId, forgetting);
        return finished + gone.length;
      });
    });

    serve(administrationRoutes.listBackups, async (body, { caller }) => {
      checkShape(body, { clusterName: 'text' });
      checkAdministrator(caller);
      // Backups up to a day before and after are listed, since the caller's time zone is not known here.
      const date = dateOf(body.date) ?? new Date();
      // Both ends count: for noon on 12 March, the list reaches from noon on 11 March to noon on
      // 13 March.
      const isNear = (madeAt: Date) => Math.abs(madeAt.getTime() - date.getTime()) <= DAY;
      const list = await backupsFor(caller);
      // Returning a name or an empty list filters and maps in one pass. The underscore makes the
      // cluster name match as a whole, so "local" finds "local_garden_…" but "loc" does not.
      return list.flatMap(({ name, madeAt }) => (isNear(madeAt) && name.startsWith(`${body.clusterName}_`) ? name : []));
    });

    serve(administrationRoutes.restoreBackup, async (body, { caller }) => {
      checkShape(body, { s3Key: 'text', collections: 'texts' });
      checkAdministrator(caller);
      if (!body.collections.length) throw invalid('Choose what to bring back');
      const list = await backupsFor(caller);
      // The key is compared with the names this caller may see and is not used as a path. Another
      // tenant's backup therefore gives the same 404 as one that does not exist.
      const backup = list.find(({ name }) => name === body.s3Key);
      if (!backup) throw notFound('There is no such backup');
      // Handed to the restore so that the present state can be brought back as well. A tenant that
      // has been deleted has no present state, and nothing is saved then.
      const saveFirst = async () => {
        const tenant = database.collection('tenants').get(backup.tenantId);
        if (tenant) await backups.make(tenant);
      };
      return { count: await inTurn(() => restoreBackup(database, caller, backup, body.collections, saveFirst)) };
    });

    serve(administrationRoutes.videoToken, async (_, { caller }) => ({ TwilioVideoToken: await accounts.videoToken(caller) }));

    every(backend, 'backups', () => inTurn(() => backups.makeThoseDue(backend)));
    every(backend, 'deletedPeople', () => forgetDeletedPeople(backend, database));
  },
});

function checkOperator(caller: Caller): void {
  if (!caller.isOperator) throw forbidden('Only the operator does this');
}

function checkAdministrator(caller: Caller): void {
  if (!caller.isAdmin) throw forbidden('Only administrators see the backups');
}

/**
 * Also refuses an unknown tenant, since the lookup throws before the flag is read. Only an exact
 * true protects.
 */
function checkUnprotected(database: LocalDatabase, tenantId: string): void {
  if (tenantNamed(database, tenantId)['protected'] === true) throw forbidden('This tenant is protected');
}

/**
 * A missing date gives undefined, which leaves the default to the handler, whereas an unreadable
 * one such as "tomorrow" is an error.
 */
function dateOf(value: unknown): Date | undefined {
  if (value === null || value === undefined) return undefined;
  const time = instantOf(value);
  if (time === undefined) throw invalid('This is no date');
  return new Date(time);
}

/** Does one work on tenants after the other, so that a second click does nothing twice. */
function oneAfterAnother() {
  let last: Promise<unknown> = Promise.resolve();
  return <T>(work: () => Promise<T>): Promise<T> => {
    const result = last.then(work);
    // The tail of the queue swallows the failure, or one rejected work would keep all later ones
    // from running. The caller still gets the rejection, because he holds result and not last.
    last = result.catch(() => undefined);
    return result;
  };
}
