// Lets a test make the pretended phone fail or wait, and see what the app asked it.
type Failure = { error: unknown; left: number; when: (...args: unknown[]) => boolean };

const failures = lasting('controls.failures', () => new Map<string, Failure[]>());
const delays = lasting('controls.delays', () => new Map<string, number>());
const held = lasting('controls.held', () => new Map<string, Promise<void>>());
const calls = lasting('controls.calls', () => new Map<string, unknown[][]>());
const resets = new Set<() => void>();

/** What stays on the phone when the app restarts, that is when a test loads its modules anew. */
export function lasting<T>(name: string, make: () => T): T {
  const owner = globalThis as { pretendedPhone?: Map<string, unknown> };
  owner.pretendedPhone ??= new Map();
  if (!owner.pretendedPhone.has(name)) owner.pretendedPhone.set(name, make());
  return owner.pretendedPhone.get(name) as T;
}

let isClosed = false;
const atClose = new Set<() => void>();

/** What the phone ends when the app closes, such as an open transaction. */
export function onClose(end: () => void) {
  atClose.add(end);
  return () => atClose.delete(end);
}

let beforeOperation = (_name: string) => {};

/** Runs `work` as the operation `name`: noted, delayed and failed as the test asked. */
export async function operation<T>(name: string, args: unknown[], work: () => T | Promise<T>): Promise<T> {
  if (!isClosed) beforeOperation(name);
  if (isClosed) return new Promise(() => {});
  note(name, args);
  const delay = delays.get(name);
  if (delay !== undefined) await new Promise((resolve) => setTimeout(resolve, delay));
  if (held.has(name)) await held.get(name);
  if (isClosed) return new Promise(() => {});
  throwIfAsked(name, args);
  const [outcome] = await Promise.allSettled([(async () => work())()]);
  // The operation was done, but its answer never arrives.
  if (isClosed) return new Promise(() => {});
  if (outcome.status === 'rejected') throw outcome.reason;
  return outcome.value;
}

/** The same for an operation that answers at once; a delay has no effect on it. */
export function operationNow<T>(name: string, args: unknown[], work: () => T): T {
  note(name, args);
  throwIfAsked(name, args);
  return work();
}

/** A capability whose functions all are operations of their own name. */
export function operations<T extends object>(capability: string, face: T): T {
  const members = Object.entries(face).map(([member, value]) => [
    member,
    typeof value === 'function'
      ? (...args: unknown[]) => operation(`${capability}.${member}`, args, () => value(...args))
      : value,
  ]);
  return Object.fromEntries(members);
}

function note(name: string, args: unknown[]) {
  const list = calls.get(name) ?? [];
  list.push(args);
  calls.set(name, list);
}

function throwIfAsked(name: string, args: unknown[]) {
  const failure = failures.get(name)?.find((candidate) => candidate.left > 0 && candidate.when(...args));
  if (!failure) return;
  failure.left -= 1;
  throw failure.error;
}

/** Each capability registers how it is reset. */
export function onReset(reset: () => void) {
  resets.add(reset);
}

export const controls = {
  /** From now on the operation fails: always, `times` times, or only for arguments that `when` accepts. */
  fail(
    name: string,
    error: unknown,
    { times = Infinity, when = () => true }: { times?: number; when?(...args: unknown[]): boolean } = {},
  ) {
    failures.set(name, [...(failures.get(name) ?? []), { error, left: times, when }]);
  },
  /** Ends every failure of the operation, or of all. */
  heal(name?: string) {
    if (name) failures.delete(name);
    else failures.clear();
  },
  /**
   * From now on the operation waits until the test calls the returned function. Better than a delay wherever something
   * has to happen meanwhile: on a busy machine the delay may be over before.
   */
  hold(name: string): () => void {
    const { promise, resolve } = Promise.withResolvers<void>();
    held.set(name, promise);
    return () => {
      held.delete(name);
      resolve();
    };
  },
  delay(name: string, ms: number) {
    delays.set(name, ms);
  },
  /** Arguments of each call so far. */
  calls(name: string): unknown[][] {
    return calls.get(name) ?? [];
  },
  /**
   * Ends the app, whatever it is doing: nothing that it waits for comes. The next one starts with modules loaded anew, and
   * finds what this one had stored.
   */
  closeApp() {
    if (isClosed) return;
    isClosed = true;
    for (const end of atClose) end();
  },
  /** Called with the name of each operation that begins, in this run of the app: it may close the app. */
  watch(before: (name: string) => void) {
    beforeOperation = before;
  },
  /** A new phone; done before every test. */
  reset() {
    failures.clear();
    delays.clear();
    held.clear();
    calls.clear();
    for (const reset of resets) reset();
  },
};
