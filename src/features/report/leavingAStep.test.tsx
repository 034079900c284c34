// What going back does on the steps of a report: in a real stack, since the stack decides what may leave it.
import {
  CommonActions,
  createNavigationContainerRef,
  NavigationContainer,
  StackActions,
  useNavigation,
} from '@react-navigation/native';
import { createNativeStackNavigator, type NativeStackNavigationProp } from '@react-navigation/native-stack';
import { act, render } from '@testing-library/react-native';
import type { ComponentType } from 'react';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import type { ReportRouteTarget } from '~/features/drafts/record/wizardSteps';
import type { UnsavedWorkState } from '~/navigation/leaveGuard';
import type { ReportStackParamList } from '~/navigation/routes';
import { useUnsavedWorkGuard } from '~/navigation/useUnsavedWorkGuard';
import { useReportWizardBack } from './useReportWizardBack';

type Navigation = NativeStackNavigationProp<ReportStackParamList>;
type Route = keyof ReportStackParamList;
const Stack = createNativeStackNavigator<ReportStackParamList>();

const Empty = () => null;

/** What the step on screen works with, and what it gave. */
const step = { target: undefined as ReportRouteTarget | undefined, work: {} as UnsavedWorkState, discard: jest.fn() };
/**
 * Both do nothing until a step has rendered. Each render of a step puts its latest function here,
 * so a test has to open the stack before it calls one of them.
 */
const given = { back: () => {}, allowNextLeave: () => {} };

/**
 * The hook has to run inside a screen of the stack, where `useNavigation` gives the navigation of
 * that screen. The step draws nothing; it just hands the function out.
 */
function StepWithBack() {
  given.back = useReportWizardBack(useNavigation<Navigation>(), step.target);
  return null;
}

function StepWithWork() {
  const { allowNextLeave } = useUnsavedWorkGuard(useNavigation<Navigation>(), step.work, step.discard);
  given.allowNextLeave = allowNextLeave;
  return null;
}

/**
 * Starts with the whole stack in place instead of navigating there: the last name is on top, so
 * three names give index 2. The routes begin without params. `names` reads the container's state
 * at each call and therefore shows the stack as it is after an action.
 */
async function openStack(names: Route[], Step: ComponentType) {
  const container = createNavigationContainerRef<ReportStackParamList>();
  await render(
    <NavigationContainer
      ref={container}
      initialState={{ index: names.length - 1, routes: names.map((name) => ({ name })) }}
    >
      <Stack.Navigator>
        <Stack.Screen name="ReportHome" component={Empty} />
        <Stack.Screen name="WhatHappened" component={Empty} />
        <Stack.Screen name="WhereWhen" component={Step} />
        <Stack.Screen name="EvidenceDetail" component={Empty} />
      </Stack.Navigator>
    </NavigationContainer>,
  );
  return { container, names: () => container.getRootState()?.routes.map(({ name }) => name) };
}

describe('back on a step', () => {
  const target: ReportRouteTarget = { route: 'WhatHappened', params: { draftId: 'd1' } };

  function open(names: Route[], to?: ReportRouteTarget) {
    step.target = to;
    return openStack(names, StepWithBack);
  }

  // In the second row the step before is not in the stack, so it takes the place of the step that
  // is left: home and `WhereWhen` become home and `WhatHappened`. Without a target, back merely
  // takes the top screen off.
  test.each<[string, Route[], ReportRouteTarget | undefined, Route[]]>([
    ['the step before lies below', ['ReportHome', 'WhatHappened', 'WhereWhen'], target, ['ReportHome', 'WhatHappened']],
    ['another screen lies below', ['ReportHome', 'WhereWhen'], target, ['ReportHome', 'WhatHappened']],
    ['the draft is not known yet', ['ReportHome', 'WhereWhen'], undefined, ['ReportHome']],
  ])('%s: the button and the phone lead to the same place', async (_, names, to, after) => {
    // `null` stands for the phone's own way back, which goes through the container and not through
    // the hook's function. Each way gets a newly opened stack, as the first has already left the
    // step.
    for (const goBack of [() => given.back(), null]) {
      const stack = await open(names, to);
      await act(goBack ?? (() => stack.container.goBack()));
      expect(stack.names()).toEqual(after);
    }
  });

  // With nothing below, there is no screen to uncover, so the target has to be opened from its
  // route and params. Looking at the params shows that the draft's id comes along.
  test('a step alone in its stack still has one before it, with the draft', async () => {
    const stack = await open(['WhereWhen'], target);
    await act(() => given.back());
    expect(stack.container.getCurrentRoute()).toMatchObject({ name: 'WhatHappened', params: { draftId: 'd1' } });
  });

  // The target is set here too, yet `popToTop` must end at home: turning each removal of the step
  // into a step back would lead to `WhatHappened` instead.
  test('what is not a step back passes', async () => {
    const stack = await open(['ReportHome', 'EvidenceDetail', 'WhereWhen'], target);
    await act(() => stack.container.dispatch(StackActions.popToTop()));
    expect(stack.names()).toEqual(['ReportHome']);
  });
});

describe('work that would be lost', () => {
  const stopAsking: (() => void)[] = [];
  const shown: string[] = [];

  // `shown` is emptied in place because the tests and the host's callback share the one array.
  // `mockReset` also takes away the rejection that a test gave to `discard`, which would otherwise
  // last into the next test.
  beforeEach(() => {
    step.work = { unsavedText: 'the conductor' };
    shown.length = 0;
    step.discard.mockReset();
    stopAsking.push(confirmCenter.attachHost((active) => active && shown.push(active.options.title)));
  });
  afterEach(() => {
    // `splice(0)` empties the list while handing over its entries, so a host is detached once and
    // not again after later tests.
    for (const stop of stopAsking.splice(0)) stop();
  });

  const open = () => openStack(['ReportHome', 'WhatHappened', 'WhereWhen'], StepWithWork);
  // The key is read at the moment of answering, since each question is addressed by its own. With
  // no question open, 0 is passed.
  const answer = (id: string) => act(() => confirmCenter.choose(confirmCenter.getActive()?.key ?? 0, id));

  // The second press comes while the question is still open: it must neither add another title nor
  // remove the screen. `discard` rejects here, and the person leaves all the same, since they have
  // already chosen to lose the work.
  test('is asked about once, however often back is pressed, and leaves once', async () => {
    step.discard.mockRejectedValue(new Error('busy'));
    const { container, names } = await open();
    await act(() => container.goBack());
    await act(() => container.goBack());
    expect(names()).toHaveLength(3);
    expect(shown).toEqual(['Leave without saving?']);
    await answer('leave');
    expect(step.discard).toHaveBeenCalledTimes(1);
    expect(names()).toEqual(['ReportHome', 'WhatHappened']);
  });

  // Staying must not count as permission for later. The first round expects one title, the second
  // two, so the same action has to ask anew. The title also shows that a recording has its own
  // wording.
  test('keeps the person there when they stay, and asks again the next time', async () => {
    step.work = { isRecording: true };
    const { container, names } = await open();
    for (const asked of [1, 2]) {
      await act(() => container.dispatch(StackActions.popToTop()));
      await answer('stay');
      expect(shown).toEqual(Array(asked).fill('Stop recording and leave?'));
    }
    expect(names()).toHaveLength(3);
  });

  // The permission is used up by the first leave. The step is then pushed again with the same
  // unsaved text, and going back from it asks, which gives the one title in `shown`.
  test('one announced leave passes, and only that one', async () => {
    const { container, names } = await open();
    given.allowNextLeave();
    await act(() => container.goBack());
    expect(names()).toEqual(['ReportHome', 'WhatHappened']);
    await act(() => container.dispatch(StackActions.push('WhereWhen', { draftId: 'd1' })));
    await act(() => container.goBack());
    expect(shown).toHaveLength(1);
  });

  // The first row goes back, but blanks and line breaks do not count as work. The second has real
  // text, but replaces the step instead of going back. In both, the step must be gone without a
  // question.
  test.each([
    ['only blanks were typed', ' \n', CommonActions.goBack()],
    ['the app itself moves on', 'the conductor', StackActions.replace('EvidenceDetail', { draftId: 'd1' })],
  ])('nothing is asked when %s', async (_, unsavedText, action) => {
    step.work = { unsavedText };
    const { container, names } = await open();
    await act(() => container.dispatch(action));
    expect(shown).toEqual([]);
    expect(names()).not.toContain('WhereWhen');
  });
});
