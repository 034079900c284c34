/*
 * Drives the hold with fake navigation whose front route and readiness the tests change by hand. A
 * route change calls the listeners, these ask the probe again, and its answer may end the hold,
 * which tells the subscribers. The hold lives in the module itself, so the tests share it and must
 * release it in between.
 */
import {
  createNavigationDecoyProbe,
  type DecoyNavigation,
  holdForDecoy,
  isDecoyHeld,
  pickDecoyNavigation,
  registerNavigationContainer,
  releaseDecoyHold,
  subscribeDecoyHold,
  watchNavigationState,
} from './decoyHold';

/** A container whose front route the test moves. */
function container(route = 'MainTabs') {
  const listeners = new Set<() => void>();
  let ready = true;
  return {
    isReady: () => ready,
    getCurrentRoute: () => ({ name: route }),
    addListener: (_: 'state', listener: () => void) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    go(name: string) {
      route = name;
      // Goes through a copy, because a listener that ends the hold is taken out of the set during
      // the loop.
      for (const listener of [...listeners]) listener();
    },
    close: () => {
      ready = false;
    },
    listeners,
  };
}

function holdOn(navigation: DecoyNavigation) {
  holdForDecoy({
    probe: createNavigationDecoyProbe(navigation, 'Calculator'),
    watch: watchNavigationState(navigation),
  });
}

// A hold left over would make the next holdForDecoy tell nobody, since setHeld returns early when
// nothing changes.
afterEach(releaseDecoyHold);

test('the hold lasts from before the calculator shows until navigation leaves it', () => {
  const told: boolean[] = [];
  const stop = subscribeDecoyHold((held) => told.push(held));
  const app = container();
  holdOn(app);
  // The calculator has not been in front yet, so the probe says "unknown" and not "left".
  app.go('Home');
  expect(isDecoyHeld()).toBe(true);
  app.go('Calculator');
  expect(isDecoyHeld()).toBe(true);
  app.go('MainTabs');
  expect(told).toEqual([true, false]);
  expect(app.listeners.size).toBe(0);
  stop();
});

test('a second hold replaces the first one’s watch and tells nobody again', () => {
  const told = jest.fn();
  const stop = subscribeDecoyHold(told);
  const [first, second] = [container('Calculator'), container('Calculator')];
  holdOn(first);
  // Lets the first probe see the calculator, so that it would answer "left" after the move below
  // if it were still in use.
  isDecoyHeld();
  holdOn(second);
  first.go('Home');
  expect(isDecoyHeld()).toBe(true);
  expect(told.mock.calls).toEqual([[true]]);
  stop();
});

test.each<[string, DecoyNavigation]>([
  ['not ready any more', { isReady: () => false, getCurrentRoute: () => ({ name: 'Home' }) }],
  ['one that shows its own level only', { getState: () => ({ routes: [{ name: 'Home' }] }) }],
  ['one that tells nothing', {}],
  [
    'one that fails',
    {
      getState: () => {
        throw new Error('gone');
      },
    },
  ],
])('navigation that is %s ends no hold', (_, navigation) => {
  // The probe answers "unknown" or throws in these cases, and only "left" ends a hold.
  holdOn(navigation);
  expect(isDecoyHeld()).toBe(true);
});

test('whoever fails while being told or asked to watch changes nothing', () => {
  const later = jest.fn();
  const stops = [
    subscribeDecoyHold(() => {
      throw new Error('x');
    }),
    subscribeDecoyHold(later),
  ];
  holdForDecoy({
    watch: () => {
      throw new Error('y');
    },
  });
  expect(later).toHaveBeenCalledWith(true);
  expect(isDecoyHeld()).toBe(true);
  for (const stop of stops) stop();
});

test('a new container answers for single navigators, and ends no hold', () => {
  const [old, fresh] = [container(), container()];
  registerNavigationContainer(old);
  holdForDecoy();
  registerNavigationContainer(fresh);
  expect(isDecoyHeld()).toBe(true);

  // Without isReady and getCurrentRoute this is no container, so the registered one answers for
  // it, but only while that is ready.
  const screen = { getState: () => undefined };
  expect(pickDecoyNavigation(old)).toBe(old);
  expect(pickDecoyNavigation(screen)).toBe(fresh);
  fresh.close();
  expect(pickDecoyNavigation(screen)).toBe(screen);
});
