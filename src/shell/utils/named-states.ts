/** Small states that several pages share. Each can be changed only by its named functions. */
import { Subject } from 'rxjs';

// Only the code that has registered a state knows its type.
// eslint-disable-next-line @typescript-eslint/no-explicit-any
type Value = any;
export type StateFunction<State = Value, Params = Value> = (state: State, params: Params) => State;

/** `name` is the name of the function, which is called with `params`. */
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
  /** Emits each new state. */
  notifier: Subject<State>;
  /** May be set to a stream that also gets the action behind each change. */
  actionNotifier?: Subject<StateChange<State>>;
}

export class NamedStates {
  private readonly states = new Map<string, NamedState>();

  /** Adds a function to the state with this name. A new state is empty. */
  register(name: string, functionName: string, change: StateFunction): NamedState {
    const record = this.states.get(name) ?? { state: {}, stateFnMap: new Map(), notifier: new Subject() };
    record.stateFnMap.set(functionName, change);
    this.states.set(name, record);
    return record;
  }

  get(name: string): NamedState | undefined {
    return this.states.get(name);
  }

  /** Changes a state and answers the new one. */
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
