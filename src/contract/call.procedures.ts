import { takes } from './takes';

export const callProcedures = {
  /**
   * Opens the channel of a call to the caller of the procedure. The caller who begins it names the other `users`, who may
   * join and later watch the recordings. All others need the name of a running call. Answers false when the call is full.
   */
  callEnter: takes({ room: 'name', users: 'texts?' }).answers<boolean>(),
  /** Answers who is in the call now, and whether it has a recording that the caller of the procedure may watch. */
  callState: takes({ room: 'name' }).answers<{ people: string[]; isRecorded: boolean }>(),
  /** Answers the id of the new recording, under which its pieces are sent. */
  callRecordingStart: takes({ room: 'name' }).answers<string>(),
  callRecordingEnd: takes({ id: 'name' }).answers<boolean>(),
  /** Answers the ids of the call's recordings, the first recording first. */
  callRecordings: takes({ room: 'name' }).answers<string[]>(),
};
