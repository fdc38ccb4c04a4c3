import type { Feature } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';

const flows = flowsOf(() => import('./people.flows').then((m) => m.PeopleFlows), 'joinPeople', 'leavePeople');

export const chatFeature: Feature = {
  flows,
  frame: { connect: (utils) => utils.joinPeople(), disconnect: (utils) => utils.leavePeople() },
};

declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}
