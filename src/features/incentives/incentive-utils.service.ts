/** Creates, edits, copies and archives incentives, and imports and exports their sales. */
import { EventEmitter, Injectable, inject } from '@angular/core';
import { IncentivesService } from '@core/services/incentives/incentives.service';
import { TranslateService } from '@core/services/translate.service';
import { UsersService } from '@core/services/users.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { parseDate } from '@helpers/dates';
import { newObjectId } from '@helpers/ids';
import { IncentiveStatus, IncentiveType } from '@helpers/incentive-types';
import { incentiveStatus } from '@helpers/incentive-status';
import { translateStoredText } from '@helpers/text';
import type { Incentive } from '@models/incentive.model';
import type { Product } from '@models/product.model';
import { FormThenSave, NotAcceptable } from '@shell/dialogs/form-then-save';
import { PrintService } from '@shell/lists/print.service';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { followRules } from './incentive-form';

/** An incentive as its form has it. */
type Answers = Omit<Incentive, 'products'> & { products?: Pick<Product, '_id'>[] };

/**
 * Goes by the status that incentiveStatus works out, not by the stored field alone.
 */
export const isArchived = (incentive: Incentive): boolean => incentiveStatus(incentive) === IncentiveStatus.archived;

@Injectable({ providedIn: 'root' })
export class IncentiveUtilsService {
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly session = inject(SessionService);
  private readonly incentives = inject(IncentivesService);
  private readonly users = inject(UsersService);
  private readonly formThenSave = inject(FormThenSave);
  private readonly print = inject(PrintService);

  /**
   * Emits after new incentives or copies were saved, with only those that were saved.
   */
  readonly incentivesInserted$ = new EventEmitter<Incentive[]>();
  /**
   * Emits after an edit, and after archiving or unarchiving. The phone page of an incentive
   * listens to it in order to reload.
   */
  readonly incentivesUpdated$ = new EventEmitter<Incentive[]>();

  /**
   * Opens the form for a new or a stored incentive and saves the answers. If nothing is stored
   * under the given id, the given data open as a new incentive with a new id.
   */
  async showIncentiveEdition(given?: Incentive | null): Promise<void> {
    // Loads the incentive again: others may have changed it since the list was loaded.
    const stored = given?._id ? await firstValueFrom(this.incentives.getById(given._id)) : null;
    // The fetches build on each other: each takes the result of the one before, so that the form
    // opens with products, currency and participants together. Spreading also turns a missing
    // incentive into an empty object.
    const withProducts = await this.incentives.fetchProducts(stored ?? ({ ...given } as Incentive));
    const withCurrency = await this.incentives.fetchCurrency(withProducts);
    const prepared = await this.incentives.fetchParticipants(withCurrency);
    // Chosen once, before the form opens, so that a second attempt to save uses the same id as the
    // first.
    const _id = stored?._id ?? newObjectId();
    const options = {
      collectionName: 'incentives',
      title: stored ? 'EDITINCENTIVE' : 'NEWINCENTIVE',
      showWizard: true,
      saveText: this.translate.get('ZUVEXASAVE'),
      slidesTransform: followRules,
    };
    const saved = await this.formThenSave.open({ data: toAnswers(prepared), options }, async (answers: Answers) => {
      // The form has local times. They are stored as moments, which are the same in all time zones.
      const [startDate, endDate] = [answers.startDate, answers.endDate].map((date) => parseDate(date)?.toISOString());
      // The values after the spread replace those of the form: the id from above, the converted
      // dates and the products as references. A date that cannot be parsed becomes undefined.
      const given = { ...answers, _id, startDate, endDate, products: productsOf(answers) } as Incentive;
      const incentive = await this.resolveParticipants(given);
      // Only an edit can take participants off. Refusing throws, so nothing is saved.
      if (stored && !(await this.mayTakeOff(incentive, stored))) throw new NotAcceptable('PARTICIPANTSNOTREMOVED');
      return firstValueFrom(this.incentives.save(incentive, stored));
    });
    // Nothing is emitted if the form ends without a saved incentive.
    if (saved) (stored ? this.incentivesUpdated$ : this.incentivesInserted$).emit([saved]);
  }

  /** Participants who are removed lose the sales that they have reported: asks the user if that is the case. */
  private async mayTakeOff(incentive: Incentive, before: Incentive): Promise<boolean> {
    // Leaving participants whose sum is 0 or missing have nothing to lose, so they neither count
    // nor cause a question.
    const sellers = (await this.incentives.getLeaving(incentive, before)).filter(({ sum }) => sum);
    if (!sellers.length) return true;
    const message = this.translate.get('REMOVEPARTICIPANTSCONFIRM', { count: sellers.length, smart_count: sellers.length });
    // Only a clear yes counts. Any other way to close the dialog means no.
    return (await this.dialog.confirm({ header: 'REMOVEPARTICIPANTS', message, cssClass: 'danger' })) === true;
  }

  /**
   * Turns the answers into an incentive with its final participants, or throws NotAcceptable. The
   * milestones step works on the result of the competition step, so both run for every type.
   */
  private async resolveParticipants(answers: Incentive): Promise<Incentive> {
    const competition = await this.incentives.fetchCompetitionParticipantsFromQuery(answers);
    const incentive = await this.incentives.fetchMilestonesParticipantsFromQuery(competition);
    const { type } = incentive;
    // Hidden fields of the form are null.
    const [targets, participants] = [incentive.targets ?? [], incentive.participants ?? []];
    if (!participants.length) throw new NotAcceptable('NOBODYTAKESPART');
    // Each participant has to point to a target that exists. With targets 1 and 2, a participant
    // with target 3 is refused, but only for milestones: other types ignore this check.
    const isAiming = participants.every(({ target }) => targets.some(({ id }) => id === target));
    if (type === IncentiveType.milestones && !isAiming) throw new NotAcceptable('PARTICIPANTSWITHOUTTARGET');
    return incentive;
  }

  /** False when the user doesn't want it after all. Lists show the copies that were saved, even if others have failed. */
  async duplicateIncentives(incentives: readonly Incentive[]): Promise<boolean> {
    if (!incentives.length || !(await this.isSure('DUPLICATE', incentives))) return false;
    const copy = this.translate.get('ZUVEXACOPY');
    const people = incentives.flatMap(({ participants = [] }) => participants.map(({ participantRef }) => participantRef));
    // The set asks for each user once, even if he takes part in several of the incentives.
    // Participants u1, u2 and u2, u3 lead to a request for three users.
    const gone = await firstValueFrom(this.users.getArchivedUsers([...new Set(people)]));
    const copies = incentives.map((incentive) => {
      // Archived users are not taken over into the copy. An incentive without a participants list
      // stays without one.
      const participants = incentive.participants?.filter(({ participantRef }) => !gone.includes(participantRef));
      return this.incentives.duplicateIncentive({ ...incentive, participants }, `${incentive.title} - ${copy}`);
    });
    // Saves all copies at the same time and waits for every answer, so one failure does not hide
    // the others.
    const answers = await Promise.allSettled(copies.map((incentive) => firstValueFrom(this.incentives.save(incentive))));
    const saved = answers.flatMap((answer) => (answer.status === 'fulfilled' ? answer.value : []));
    if (saved.length) this.incentivesInserted$.emit(saved);
    const failed = answers.find((answer) => answer.status === 'rejected');
    // Comes after the event on purpose of order: if one of three copies fails, the lists first get
    // the two that were saved, and then the caller gets the error. With several failures only the
    // first is passed on.
    if (failed) throw failed.reason;
    return true;
  }

  /** False when the user doesn't want it after all. */
  async archiveOrUnarchiveIncentives(incentives: readonly Incentive[], isArchiving: boolean): Promise<boolean> {
    if (!incentives.length || !(await this.isSure(isArchiving ? 'ARCHIVE' : 'UNARCHIVE', incentives))) return false;
    // Waits for the backend before the event below. If the request fails, the error goes to the
    // caller and no list changes.
    await firstValueFrom(
      this.incentives.archiveOrUnarchive(
        incentives.map(({ _id }) => _id),
        isArchiving,
      ),
    );
    const status = isArchiving ? IncentiveStatus.archived : undefined;
    // Emits copies with the new status instead of loading the incentives again. Unarchiving clears
    // the status, and the given objects stay untouched.
    this.incentivesUpdated$.emit(incentives.map((incentive) => ({ ...incentive, status })));
    return true;
  }

  /** True if the file was imported. Rows that the backend has refused are listed for the user. */
  async showIncentiveKPIImport(): Promise<boolean> {
    const answer = await this.utils.showImportFileForm('incentivesKpi', 'INCENTIVESALES');
    const document = answer?.data?.document;
    // Without a document, for instance when no file was chosen, the result is false and nothing is
    // imported.
    return document ? this.utils.afterImport({ data: { document }, collectionName: 'incentivesKpi' }) : false;
  }

  showIncentiveKPIExport(incentiveId: string): Promise<void> {
    // The id decides between sales with the same start date, so the order of the rows is the same
    // in each export.
    const query = { where: { incentiveRef: incentiveId }, order: ['startDate ASC', '_id ASC'] };
    return this.print.printToMapping({ collectionName: 'incentivesKpi', type: 'csv', filename: 'sales', query });
  }

  /** Whether the user may change the incentive and its sales. */
  isKeeper({ ownerRef }: Incentive, isAdmin: boolean): boolean {
    return isAdmin || ownerRef === this.session.userId;
  }

  /**
   * The callers make sure that the list is not empty, because the title is read from the first
   * incentive. The verb also forms the text keys: ARCHIVE leads to ARCHIVEINCENTIVESCONFIRM. The
   * count is passed along with the title, so one text can serve one or many incentives.
   */
  private async isSure(verb: 'ARCHIVE' | 'UNARCHIVE' | 'DUPLICATE', incentives: readonly Incentive[]): Promise<boolean> {
    const header = `${verb}INCENTIVES`;
    const title = translateStoredText(incentives[0].title ?? '');
    const message = this.translate.get(`${header}CONFIRM`, { n: incentives.length, smart_count: incentives.length, title });
    return (await this.dialog.confirm({ header: verb, message: [message] })) === true;
  }
}

/** Replaces the references to products by the products themselves, as the form needs them. */
const toAnswers = (incentive: Incentive): Answers => ({
  ...incentive,
  products: incentive.products?.map(({ productRef, product }) => product ?? { _id: productRef }),
});

/**
 * The way back from toAnswers: only the id of each product is kept as a reference. Missing
 * products give an empty list.
 */
const productsOf = ({ products = [] }: Answers): Incentive['products'] => products.map(({ _id }) => ({ productRef: _id }));
