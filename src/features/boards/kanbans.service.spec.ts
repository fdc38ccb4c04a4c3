/*
 * Checks, with a stubbed broker, what saveCard passes to patch for a card's answers and for its
 * mission.
 */
import { TestBed } from '@angular/core/testing';
import { BrokerService } from '@core/data/broker.service';
import { ProceduresService } from '@core/data/procedures.service';
import { SessionService } from '@core/session/session.service';
import { of } from 'rxjs';
import type { KanbanCard } from './board-types';
import { KanbansService } from './kanbans.service';

it('Saving a card sends only what was changed in it, as a colleague may have moved or renamed it meanwhile', async () => {
  const sent: Record<string, object> = {};
  const broker = {
    uploadEntityFiles: () => Promise.resolve([]),
    // The JSON round trip drops keys that are undefined, such as the mission's title here, which
    // did not change.
    patch: (name: string, changes: object) => of((sent[name] = JSON.parse(JSON.stringify(changes)) as object)),
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: BrokerService, useValue: broker },
      { provide: ProceduresService, useValue: {} },
      { provide: SessionService, useValue: {} },
    ],
  });
  const answers = { title: 'Window', state: 'Open', user: { _id: 'ann' }, duedate: '2027-01-05' };
  const card = { _id: 'card', ...answers, mission: { _id: 'mission' } } as unknown as KanbanCard;
  // The clone makes user an equal but separate object, so it stays out only when compared by
  // content. Just the due date differs, and its null has to be sent as null, not left out.
  await TestBed.inject(KanbansService).saveCard(card, { ...structuredClone(answers), duedate: null });
  expect(sent).toEqual({ missiondatas: { _id: 'card', duedate: null }, missions: { _id: 'mission', duedate: null } });
});
