/*
 * Lets people enter a call, see who is in it, and record it. The work is done by the call
 * features; some of the procedures first check here whether the caller belongs to the call.
 */
import type { ProcedureTable } from '../backend';
import { enterCall, isOfCall, peopleIn } from '../features/calls/people';
import { endRecording, recordingsOf, startRecording } from '../features/calls/recordings.module';
import { forbidden } from '../http/errors';

export const procedures = {
  callEnter: (params, { backend, caller }) => enterCall(backend, params.room, caller, params.users),
  callState: (params, { backend, caller }) => {
    const mayWatch = isOfCall(backend.database, params.room, caller);
    // Whoever is not of the call gets false instead of a refusal, and the recordings are not
    // looked up.
    const isRecorded = mayWatch && recordingsOf(backend, params.room, caller).length > 0;
    return { people: peopleIn(backend, params.room, caller), isRecorded };
  },
  callRecordingStart: (params, { backend, caller }) => {
    // Belonging to the call is not enough here: the caller must be among the people now in it.
    if (!peopleIn(backend, params.room, caller).includes(caller.userId)) throw forbidden('Only people of the call record it');
    return startRecording(backend, caller, { room: params.room });
  },
  callRecordingEnd: (params, { backend, caller }) => endRecording(backend, caller, params.id),
  callRecordings: (params, { backend, caller }) => {
    if (!isOfCall(backend.database, params.room, caller)) throw forbidden('Only people of the call may watch it');
    return recordingsOf(backend, params.room, caller).map(({ _id }) => _id);
  },
} satisfies ProcedureTable;
