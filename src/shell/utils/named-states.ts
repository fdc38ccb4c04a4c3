/** Small stores that several pages share, each changed only by its named functions. */
import { Subject } from 'rxjs';

// A state belongs to those who registered it; nobody else knows its shape.
// eslint-disable-next-line @typescript-eslint/no-explicit-any
type Value = any;
export type StateFunction<State = Value, Params = Value> = (state: State, params: Params) => State;

/** `name` is that of the function, which gets the `params`. */
export interface StateAction {
  name: string;
  params?: unknown;
}

export interface StateChange<State = Value> {
  action: StateAction;
  prevState: State;
  newState: State;
}

export interface NamedState<State = Value> {
  state: State;
  stateFnMap: Map<string, StateFunction<State>>;
  /** Each new state. */
  notifier: Subject<State>;
  /** Whoever wants to know how the state came about puts a stream here. */
  actionNotifier?: Subject<StateChange<State>>;
}

export class NamedStates {
  private readonly states = new Map<string, NamedState>();

  /** Adds a function to the state of that name, which begins empty. */
  register(name: string, functionName: string, change: StateFunction): NamedState {
    const record = this.states.get(name) ?? { state: {}, stateFnMap: new Map(), notifier: new Subject() };
    record.stateFnMap.set(functionName, change);
    this.states.set(name, record);
    return record;
  }

  get(name: string): NamedState | undefined {
    return this.states.get(name);
  }

  /** Answers the new state. */
  update(name: string, action: StateAction): unknown {
    const record = this.states.get(name);
    if (!record) throw new Error(`state name [${name}] not found`);
    const change = record.stateFnMap.get(action.name);
    if (!change) throw new Error(`state fn for ${action.name} not found`);
    const prevState: unknown = record.state;
    const newState: unknown = change(prevState, action.params);
    record.state = newState;
    record.actionNotifier?.next({ action, prevState, newState });
    record.notifier.next(newState);
    return newState;
  }

  clean(): void {
    this.states.clear();
  }
}
