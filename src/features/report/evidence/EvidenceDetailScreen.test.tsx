/*
 * Runs the evidence step inside a real navigator and a real draft store, on top of a pretend phone
 * whose pickers, files, recorder and database can be told to fail, wait or answer slowly. A test
 * usually saves draft 'a', opens the step, acts through the buttons a person would press, and then
 * compares the screen with what the store and the file system hold. Many tests leave the screen or
 * hide the app halfway, because work that has begun must still end up in the report. Phone faults,
 * running recordings and the decoy hold are shared between tests, so they are cleared after each
 * one.
 */
import { StackActions } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { pretendAudioRecorder, audioRecorder as recorderOfThePhone } from 'tests/phone/audioRecorder';
import { pretendPickers } from 'tests/phone/pickers';
import { renderScreens } from 'tests/renderScreens';
import { restart } from 'tests/restart';
import { runAppReset } from '~/core/appReset';
import { FEATURE_VISIBILITY } from '~/core/config/featureVisibility';
import { releaseDecoyHold } from '~/core/decoyHold';
import { recorder } from '~/features/drafts/files/recorder';
import type { EvidenceMediaFile, ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import {
  isTranscriptionEngineReady,
  transcribeAudio,
  transcriptionNeedsUploadConsent,
} from '~/features/localAi/transcription';
import { resetToCalculatorDecoy } from '~/navigation/resetToCalculator';
import type { ReportStackParamList } from '~/navigation/routes';
import { AppText } from '~/ui/text/AppText';
import { EvidenceDetailScreen } from './EvidenceDetailScreen';

// Transcription is replaced as a whole, so no engine runs. By default it isn't ready, and tests
// that need it change the answers themselves.
jest.mock('~/features/localAi/transcription', () => ({
  isTranscriptionEngineReady: jest.fn(() => false),
  transcriptionNeedsUploadConsent: jest.fn(() => false),
  transcribeAudio: jest.fn(),
}));

const Stack = createNativeStackNavigator<ReportStackParamList>();
/**
 * The neighbouring screens are bare words such as "at WhereWhen", which is enough for a test to
 * see where navigation ended.
 */
const Named = (name: string) => () => <AppText>{`at ${name}`}</AppText>;
const ReportHome = Named('ReportHome');
const WhereWhen = Named('WhereWhen');
const ConsentGate = Named('ConsentGate');

/**
 * The default draft has the two earlier steps done. A test that passes its own draft replaces this
 * one, so it must spread FIRST_STEPS in when it needs those steps.
 */
const FIRST_STEPS: Partial<ReportDraft> = { completedSteps: ['WhatHappened', 'WhereWhen'] };

/**
 * ReportHome comes first and is therefore the initial screen; the evidence step is pushed on top
 * of what is there.
 */
function Report() {
  return (
    <Stack.Navigator screenOptions={{ headerShown: false }}>
      <Stack.Screen name="ReportHome" component={ReportHome} />
      <Stack.Screen name="WhereWhen" component={WhereWhen} />
      <Stack.Screen name="EvidenceDetail" component={EvidenceDetailScreen} />
      <Stack.Screen name="ConsentGate" component={ConsentGate} />
    </Stack.Navigator>
  );
}

type Container = Awaited<ReturnType<typeof renderScreens>>;

/**
 * The draft has to be stored before the step is pushed, because the step receives just its id.
 * Waiting for the saved line makes sure that the draft has been opened before a test starts
 * pressing.
 */
async function openStep(draft: Partial<ReportDraft> = FIRST_STEPS) {
  await draftStorage.saveDraft({ id: 'a', ...draft });
  const container = await renderScreens({ MainTabs: Report, Calculator: null });
  await act(() => container.dispatch(StackActions.push('EvidenceDetail', { draftId: 'a' })));
  await screen.findByText('Saved on this device');
  return container;
}

/**
 * Finds the button by waiting for it, so a press can follow directly on a step that makes the
 * button appear.
 */
const press = async (name: string) => fireEvent.press(await screen.findByRole('button', { name }));
/**
 * Adding something takes two presses: one opens the sheet and one picks the entry.
 */
async function choose(entry: string) {
  await press('Choose media evidence type');
  await press(entry);
}
/**
 * Reads the store and not the screen, so an expectation on it proves that something was really
 * kept. A missing draft reads as an empty list.
 */
const stored = async () => (await draftStorage.getDraft('a'))?.mediaFiles ?? [];
const filesIn = (folder: string) => [...phone.files.keys()].filter((uri) => uri.startsWith(folder));
/**
 * A recording lies in this folder until it is moved to the evidence folder, so an empty list means
 * that none was left behind.
 */
const recordings = () => filesIn(`${phone.documents}Audio/`);
const copies = () => filesIn(`${phone.documents}koralune-evidence/`);

beforeEach(restart);

// Faults are healed before a leftover recording is discarded, since discarding may need the very
// calls that a test made fail. The predicate accepts any recording, whichever draft it was started
// for.
afterEach(async () => {
  jest.restoreAllMocks();
  phone.heal();
  const running = recorder.current(() => true);
  if (running) await recorder.discard(running);
  releaseDecoyHold();
});

describe('picking files', () => {
  test('a photo becomes part of the report, and nothing of it stays in the cache', async () => {
    pretendPickers.willPick({});
    await openStep();
    await choose('Take photo');
    await screen.findByText('Photo added');
    // An outcome is checked in three places in this test: the record in the store, the copy in the
    // evidence folder and the empty cache.
    expect(await stored()).toMatchObject([{ type: 'photo', captureSource: 'camera', size: 3 }]);
    expect(screen.getByText('Photo evidence 1')).toBeOnTheScreen();
    expect(copies()).toHaveLength(1);
    expect(filesIn(phone.cache)).toEqual([]);
  });

  test('a photo that the phone cannot save waits for another try', async () => {
    // The fault stays until heal() is called, so the photo can't slip through before the person
    // presses "Try again".
    phone.fail('files.move', new Error('disk full'));
    pretendPickers.willPick({});
    await openStep();
    await choose('Take photo');
    await screen.findAllByText('Failed to save photo');
    await screen.findByText('This phone is full. Free some space, then try again.');
    phone.heal();
    await press('Try again');
    await screen.findByText('Photo added');
    expect(await stored()).toMatchObject([{ type: 'photo', size: 3 }]);
    expect(screen.queryByRole('button', { name: 'Try again' })).toBeNull();
  });

  test('a photo that is in the report before its file is never called missing', async () => {
    // Fails just those moves that lead into the evidence folder. Other moves still work, which
    // creates the moment when the report lists the photo but its file isn't in place.
    const isPutAway = (_: string, to: string) => to.includes('koralune-evidence');
    phone.fail('files.move', new Error('busy'), { when: isPutAway });
    pretendPickers.willPick({});
    await openStep();
    await choose('Take photo');
    await screen.findAllByText('Failed to save photo');
    await screen.findByText('Photo evidence 1');
    // The entry is already on the screen here, so a missing-file warning would show if the pending
    // file were mistaken for a lost one.
    expect(screen.queryByText('This photo is not on this phone.')).toBeNull();
    phone.heal();
    await press('Try again');
    await screen.findByText('Photo added');
    const [uri] = copies();
    // Looks for an element that draws the copied file itself, so an entry that kept pointing at an
    // older address would fail.
    await waitFor(() => expect(screen.container.queryAll(({ props }) => props.source?.uri === uri)).not.toEqual([]));
  });

  test('of several files those that can be read are added, and the person reads how many', async () => {
    // The file with null bytes can't be read. It stands in the middle to show that a failure
    // doesn't stop the files after it.
    pretendPickers.willPick({ name: '1.pdf' }, { name: '2.pdf', bytes: null }, { name: '3.pdf' });
    await openStep();
    await choose('Attach document');
    await screen.findByText('Not all files were added');
    screen.getByText('2 of the 3 files were added.');
    expect(screen.queryByText('Document(s) added')).toBeNull();
    expect(await stored()).toMatchObject([{ type: 'document', uri: expect.stringMatching(/\.pdf$/) }, {}]);
  });

  test('a report whose files were cut off says so when it opens', async () => {
    // 50 were chosen and 38 were left, so the message has to speak of 12 that were added.
    await openStep({ ...FIRST_STEPS, addingFiles: { chosen: 50, left: 38 } });
    await screen.findByText(/closed when 12 of the 50 files were added/);
    // Telling the person uses the note up; if it stayed in the draft, the same message would come
    // back at the next opening.
    expect(await draftStorage.getDraft('a')).not.toHaveProperty('addingFiles');
  });

  test('a full phone keeps nothing half-way, and leaving the picker says nothing', async () => {
    phone.fail('files.copy', new Error('disk full'));
    pretendPickers.willPick({ mimeType: 'video/mp4' });
    await openStep();
    await choose('Choose photo or video');
    await screen.findByText('Failed to save media');
    // After a failed copy there must be no file in the evidence folder, none in the cache and no
    // entry in the report. One combined list checks all three.
    expect([...copies(), ...filesIn(phone.cache), ...(await stored())]).toEqual([]);

    await choose('Import screenshot');
    // An absent message proves nothing until the picker was really asked, so the test first waits
    // for the second call.
    await waitFor(() => expect(phone.calls('pickers.choose')).toHaveLength(2));
    expect(screen.queryByText('Media added')).toBeNull();
  });

  // The last column is a function, because the refusal has to be set up inside the running test
  // and not while the table is built.
  test.each([
    ['Take photo', 'Camera permission not granted', () => pretendPickers.camera.refuseWhenAsked()],
    ['Take photo', 'Camera permission unavailable', () => pretendPickers.camera.refuse({ forGood: true })],
    ['Record audio', 'Audio permission required', () => pretendAudioRecorder.microphone.refuseWhenAsked()],
  ])('%s says why it cannot: %s', async (entry, reason, refuse) => {
    refuse();
    await openStep();
    await choose(entry);
    await screen.findByText(reason);
  });

  // Each row holds the phone at the step where the files are being put away, then leaves in a
  // different way: by going on to the next screen or by hiding the app.
  test.each([
    [
      'Take photo',
      'files.move',
      'goes on',
      (container: Container) => container.dispatch(StackActions.push('ConsentGate')),
    ],
    ['Choose photo or video', 'files.copy', 'hides the app', resetToCalculatorDecoy],
  ])('%s, then %s: who %s has it in the report all the same', async (entry, step, _, leave) => {
    // The held call stays unanswered until answer() is called, which leaves a gap in which to
    // leave the step.
    const answer = phone.hold(step);
    pretendPickers.willPick({ name: 'a.jpg' }, { name: 'b.jpg' });
    const container = await openStep();
    await choose(entry);
    // Leaving earlier would test something else: here the file must already be on its way when the
    // screen goes.
    await waitFor(() => expect(phone.calls(step)).toHaveLength(1));
    await act(() => leave(container));
    answer();
    // Two files are on offer in both rows, but the camera gives one photo while the library gives
    // both.
    await waitFor(async () => expect(await stored()).toHaveLength(entry === 'Take photo' ? 1 : 2));
    await waitFor(() => expect(filesIn(phone.cache)).toEqual([]));
    // The work is finished silently; a message about added files must not appear once the person
    // has left the step.
    expect(screen.queryByText(/added/)).toBeNull();
  });

  // The number says how many permission requests were made before the calculator came. With 0 the
  // wait passes at once and the app is hidden before the phone is asked; with 1 the question is
  // already open.
  test.each([
    ['right after the choice', 0],
    ['while the phone asks', 1],
  ])('nothing opens over the calculator that came %s', async (_, asked) => {
    const answer = phone.hold('pickers.requestCameraPermission');
    const container = await openStep();
    await choose('Take photo');
    await waitFor(() => expect(phone.calls('pickers.requestCameraPermission')).toHaveLength(asked));
    await act(() => resetToCalculatorDecoy(container));
    answer();
    // Nothing signals that a camera stayed closed, so the test allows some time in which it could
    // still have opened.
    await act(() => new Promise((done) => setTimeout(done, 200)));
    expect(phone.calls('pickers.cameraPermission')).toHaveLength(asked);
    expect(phone.calls('pickers.takePhoto')).toEqual([]);
  });
});

describe('recording', () => {
  // Waits for the clock at 0:00, so what follows in a test acts on a recording that has really
  // begun.
  async function record() {
    await choose('Record audio');
    await screen.findByText('Recording audio... 0:00');
  }
  const isKept = async () => expect(await stored()).toMatchObject([{ type: 'audio', captureSource: 'microphone' }]);

  test('is shown while it runs, holds the step, and becomes evidence', async () => {
    await openStep();
    await record();
    // A running recording blocks both ways on: the button is disabled with its reason beside it,
    // and the skip link is gone.
    expect(screen.getByRole('button', { name: 'Continue to review and next step' })).toBeDisabled();
    screen.getByText('Stop the recording to continue.');
    expect(screen.queryByText('Skip to review')).toBeNull();
    await press('Stop');
    await screen.findByText('Recording saved');
    await isKept();
    expect(screen.queryByText(/Recording audio/)).toBeNull();
    // The sound was moved into the evidence folder and not copied, so nothing remains where it was
    // recorded.
    expect(recordings()).toEqual([]);
  });

  test('two taps start one, and the microphone is never taken from a hidden recording', async () => {
    await openStep();
    pretendAudioRecorder.microphone.allow();
    // Started directly on the phone's recorder, past the step's own button, so the step finds the
    // microphone taken by a recording it didn't start.
    await recorderOfThePhone.start({ keepAs: 'hidden' });
    await choose('Record audio');
    await screen.findByText('Failed to start recording');
    expect(pretendAudioRecorder.isRecording()).toBe(true);
    await recorderOfThePhone.stop();

    // The slow start leaves room for the second tap to arrive while the first is still starting.
    phone.delay('audioRecorder.start', 500);
    await choose('Record audio');
    await choose('Record audio');
    await screen.findByText(/Recording audio/);
    // The three calls are the hidden recording, the attempt that was turned away and a single
    // start for the two taps.
    expect(phone.calls('audioRecorder.start')).toHaveLength(3);
  });

  test('a quick exit ends it and keeps it, without a word', async () => {
    const container = await openStep();
    await record();
    // Makes saving outlast the change to the calculator, so the recording has to be kept by work
    // that doesn't depend on the screen.
    phone.delay('files.move', 50);
    await act(() => resetToCalculatorDecoy(container));
    await waitFor(isKept);
    expect(pretendAudioRecorder.isRecording()).toBe(false);
    expect(screen.queryByText('Recording saved')).toBeNull();
  });

  test('leaving while it is being saved does not lose it', async () => {
    phone.delay('files.move', 100);
    const container = await openStep();
    await record();
    await press('Stop');
    // The move has begun but not ended at this point, so going back happens in the middle of the
    // save.
    await waitFor(() => expect(phone.calls('files.move')).toHaveLength(1));
    await act(() => container.goBack());
    await screen.findByText('at WhereWhen');
    await waitFor(isKept);
  });

  test('going back asks, once; only "Leave" throws it away, and leads to the step before', async () => {
    const container = await openStep();
    await record();
    await press('Back');
    // A second way back while the question is open must not open another. findByText throws when
    // it finds two matches, so the next line also proves that there is one question.
    await act(() => container.goBack());
    await screen.findByText('Stop recording and leave?');
    await press('Keep recording');
    await waitFor(() => expect(screen.queryByText('Stop recording and leave?')).toBeNull());
    expect(pretendAudioRecorder.isRecording()).toBe(true);

    // The question counts as open until its window has gone, a moment later.
    await waitFor(async () => {
      // Going back is repeated until the question shows, because an attempt made too early is
      // ignored.
      await act(() => container.goBack());
      screen.getByText('Stop recording and leave?');
    });
    await press('Leave');
    await screen.findByText('at WhereWhen');
    expect(pretendAudioRecorder.isRecording()).toBe(false);
    // Leaving on purpose discards the sound itself as well as any entry for it.
    expect([...recordings(), ...(await stored())]).toEqual([]);
  });

  test('what the phone cannot save waits for another try', async () => {
    phone.fail('files.move', new Error('read-only file system'));
    await openStep();
    await record();
    await press('Stop');
    await screen.findByRole('button', { name: 'Try again' });
    // The sound must still lie where it was recorded, because the next try has nothing else to
    // save from.
    expect(recordings()).toHaveLength(1);

    phone.heal();
    await press('Try again');
    await screen.findByText('Recording saved');
    await isKept();
    expect(screen.queryByRole('button', { name: 'Try again' })).toBeNull();
  });

  test('what the phone ends by itself is kept too', async () => {
    await openStep();
    await record();
    // The recording ends here without a press on "Stop", and must still go through saving.
    await act(() => pretendAudioRecorder.cutOff());
    await waitFor(isKept);
    expect(screen.queryByText(/Recording audio/)).toBeNull();
  });

  test('goes with its report', async () => {
    await openStep();
    await record();
    // Deleting the draft from outside the screen has to end the microphone too, and the late end
    // of the recording must not create the draft again.
    await act(() => draftStorage.deleteDraft('a'));
    await waitFor(() => expect(recordings()).toEqual([]));
    expect(pretendAudioRecorder.isRecording()).toBe(false);
    expect(screen.queryByText(/Recording audio/)).toBeNull();
    expect(await draftStorage.getAllDrafts()).toEqual([]);
  });
});

/**
 * This is the record alone. Tests that care about the file put its bytes into phone.files under
 * the same uri.
 */
const photo: EvidenceMediaFile = {
  id: 'photo',
  type: 'photo',
  uri: `${phone.documents}koralune-evidence/evidence-20c799f8-b5b0-4a62-8e6f-0cf17366505d.jpg`,
  fileName: 'bus.jpg',
  size: 3,
  timestamp: new Date(2026, 11, 22),
};

describe('a piece of evidence', () => {
  const openDetails = () => press('Open photo evidence details');

  test('keeps its notes while files are added elsewhere, and all that was typed', async () => {
    await openStep({ mediaFiles: [photo] });
    await openDetails();
    const notes = screen.getByLabelText('Notes');
    // Several changes in quick succession, as from a keyboard, so that a slower save of an earlier
    // text could overwrite a later one if the order were lost.
    for (const text of ['T', 'Ta', 'Taken']) await fireEvent.changeText(notes, text);
    // Adds a file behind the screen's back. The next save of the notes must change its own entry
    // and leave this one in the list.
    await draftStorage.updateExistingDraft('a', ({ mediaFiles = [] }) => ({
      mediaFiles: [...mediaFiles, { ...photo, id: 'other' }],
    }));
    await fireEvent.changeText(notes, 'Taken from the back seat');
    expect(notes).toHaveDisplayValue('Taken from the back seat');
    await waitFor(async () =>
      expect(await stored()).toMatchObject([{ description: 'Taken from the back seat' }, { id: 'other' }]),
    );
  });

  test('shows the notes of another screen when the person comes back', async () => {
    const container = await openStep({ mediaFiles: [photo] });
    await openDetails();
    await fireEvent.changeText(screen.getByLabelText('Notes'), 'Front seat');
    // The first text has to be stored before the draft is changed elsewhere; otherwise a late save
    // could replace "Back seat".
    await waitFor(async () => expect(await stored()).toMatchObject([{ description: 'Front seat' }]));
    await press('Done');
    await act(() => container.dispatch(StackActions.push('ConsentGate')));
    // The step stays mounted under the pushed screen while this is written, so coming back must
    // bring in the stored notes and not the ones it still remembers.
    await act(() =>
      draftStorage.updateExistingDraft('a', () => ({ mediaFiles: [{ ...photo, description: 'Back seat' }] })),
    );
    await act(() => container.goBack());
    await openDetails();
    expect(screen.getByLabelText('Notes')).toHaveDisplayValue('Back seat');
  });

  test('says beside the notes that they are not saved, and saves them with the next try', async () => {
    await openStep({ ...FIRST_STEPS, mediaFiles: [photo] });
    await openDetails();
    // Fails writes to the database from here on, after the draft and the details have been opened
    // without trouble.
    phone.fail('database.run', new Error('disk full'));
    await fireEvent.changeText(screen.getByLabelText('Notes'), 'Back seat');
    await screen.findByText('Evidence save incomplete. Try again before continuing.');
    phone.heal();
    // No new typing happens after the phone has healed, so the stored notes can only come from the
    // text that was still waiting.
    await press('Done');
    await press('Continue to review and next step');
    await screen.findByText('at ConsentGate');
    expect(await stored()).toMatchObject([{ description: 'Back seat' }]);
  });

  /** The phone has room again afterwards. */
  async function hideAfterNotesOnFullPhone() {
    const container = await openStep({ mediaFiles: [photo] });
    await openDetails();
    phone.fail('database.run', new Error('disk full'));
    await fireEvent.changeText(screen.getByLabelText('Notes'), 'He had a blue jacket');
    // Waiting for the message makes sure the save has failed before the app is hidden; without it
    // the notes might not have been tried yet.
    await screen.findByText('Evidence save incomplete. Try again before continuing.');
    await act(() => resetToCalculatorDecoy(container));
    // Healing comes after the calculator is shown, so the screen was left while its notes were
    // still unsaved.
    phone.heal();
    return container;
  }

  test('has its notes again where the phone could not save them before the screen was left', async () => {
    const container = await hideAfterNotesOnFullPhone();
    // The hold of the calculator is let go before the app is navigated back to its tabs, and the
    // step is then opened anew instead of being returned to.
    releaseDecoyHold();
    await act(() => container.reset({ index: 0, routes: [{ name: 'MainTabs' }] }));
    await act(() => container.dispatch(StackActions.push('EvidenceDetail', { draftId: 'a' })));
    await openDetails();
    expect(screen.getByLabelText('Notes')).toHaveDisplayValue('He had a blue jacket');
    await press('Done');
    await act(() => container.goBack());
    await waitFor(async () => expect(await stored()).toMatchObject([{ description: 'He had a blue jacket' }]));
  });

  test('gets its notes as soon as there is room, in each report, though the person had to hide the app', async () => {
    await draftStorage.saveDraft({ id: 'b', mediaFiles: [{ ...photo, id: 'other' }] });
    const container = await hideAfterNotesOnFullPhone();
    // Fails the database again at once, so the notes of 'a' and those typed next in 'b' are
    // waiting at the same time.
    phone.fail('database.run', new Error('disk full'));
    releaseDecoyHold();
    await act(() => container.reset({ index: 0, routes: [{ name: 'MainTabs' }] }));
    await act(() => container.dispatch(StackActions.push('EvidenceDetail', { draftId: 'b' })));
    await openDetails();
    await fireEvent.changeText(screen.getByLabelText('Notes'), 'The conductor saw it');
    await screen.findByText('Evidence save incomplete. Try again before continuing.');
    phone.heal();
    const notes = async (id: string) => (await draftStorage.getDraft(id))?.mediaFiles?.[0]?.description;
    // No button is pressed after the phone has healed, so both notes have to be saved by a retry
    // that runs by itself. The longer timeout leaves time for it.
    await waitFor(
      async () =>
        expect([await notes('a'), await notes('b')]).toEqual(['He had a blue jacket', 'The conductor saw it']),
      { timeout: 4500 },
    );
    // The message beside the notes goes too.
    expect(screen.queryByText('Evidence save incomplete. Try again before continuing.')).toBeNull();
  });

  test('shows nothing that was typed before its person left, also if the report comes back from a backup', async () => {
    const container = await hideAfterNotesOnFullPhone();
    await act(() => runAppReset('privacy-delete'));
    // The draft comes back with the same id and the same photo, so notes left over from before the
    // reset would match it and show up.
    await draftStorage.saveDraft({ id: 'a', mediaFiles: [photo] });
    releaseDecoyHold();
    await act(() => container.reset({ index: 0, routes: [{ name: 'MainTabs' }] }));
    await act(() => container.dispatch(StackActions.push('EvidenceDetail', { draftId: 'a' })));
    await openDetails();
    expect(screen.getByLabelText('Notes')).toHaveDisplayValue('');
  });

  test('is removed only for a yes, with its file', async () => {
    // The file must exist first, or its absence at the end would say nothing about the removal.
    phone.files.set(photo.uri, new Uint8Array([1]));
    await openStep({ mediaFiles: [photo] });
    await openDetails();
    await press('Remove photo evidence');
    await press('Keep it');
    await waitFor(() => expect(screen.queryByText('Remove this evidence?')).toBeNull());
    expect(screen.getByText('Photo details')).toBeOnTheScreen();

    // One database call fails and later ones work, so a second attempt needs no heal().
    phone.fail('database.run', new Error('disk busy'), { times: 1 });
    await press('Remove photo evidence');
    await press('Remove');
    await screen.findByText('Evidence removal incomplete');
    // When the entry can't be removed its file has to stay too; otherwise the report would list
    // evidence that is no longer there.
    expect(copies()).toHaveLength(1);

    // The failed removal has closed the details, so they are opened again for the second try.
    await openDetails();
    await press('Remove photo evidence');
    await press('Remove');
    await screen.findByText('No media evidence added');
    expect([...copies(), ...(await stored())]).toEqual([]);
  });

  test('carries the marks of its photo', async () => {
    phone.files.set(photo.uri, new Uint8Array([1]));
    await openStep({ mediaFiles: [photo] });
    await press('Open photo annotation tools');
    await press('Add at top');
    await press('Save (1)');
    await screen.findByText('1 annotation(s) added');
    // "Add at top" places a mark of the type blur, centred across the width and a fifth of the way
    // down, in percent of the picture.
    expect(await stored()).toMatchObject([{ annotations: [{ type: 'blur', x: 50, y: 20 }] }]);
  });
});

describe('a recording turned into text', () => {
  // Borrows the photo's uri, which does no harm because transcribeAudio is mocked and reads no
  // file.
  const sound: EvidenceMediaFile = { ...photo, id: 'sound', type: 'audio', fileName: 'bus.m4a' };
  const openDetails = () => press('Open audio evidence details');

  test('is not offered by this build, and words that are there can be edited', async () => {
    jest.mocked(isTranscriptionEngineReady).mockReturnValue(false);
    await openStep({ mediaFiles: [{ ...sound, transcript: 'Shuka hapa' }, photo] });
    await openDetails();
    expect(screen.queryByRole('button', { name: 'Transcribe audio evidence' })).toBeNull();
    await fireEvent.changeText(screen.getByLabelText('Transcript'), 'Shuka hapa!');
    // The second entry is the untouched photo, and the empty object matches it whatever it
    // contains. The list still has to hold two files.
    await waitFor(async () => expect(await stored()).toMatchObject([{ transcript: 'Shuka hapa!' }, {}]));
  });

  test('asks before the sound leaves the phone, and tells what became of it', async () => {
    jest.mocked(isTranscriptionEngineReady).mockReturnValue(true);
    jest.mocked(transcriptionNeedsUploadConsent).mockReturnValue(true);
    // Applies to the first call alone. Since "Not now" must not call the function, the rejection
    // is still waiting when the audio is really sent.
    jest.mocked(transcribeAudio).mockRejectedValueOnce(new Error('No transcript returned.'));
    await openStep({ mediaFiles: [sound] });
    await openDetails();
    await press('Transcribe audio evidence');
    await press('Not now');
    await waitFor(() => expect(screen.queryByText('Send audio to be transcribed?')).toBeNull());
    expect(transcribeAudio).not.toHaveBeenCalled();

    await press('Transcribe audio evidence');
    await press('Send audio');
    await screen.findAllByText('No transcript returned.');
    // The question comes again for the second attempt: an earlier yes isn't taken as consent for
    // the next upload.
    jest.mocked(transcribeAudio).mockResolvedValueOnce('Shuka hapa');
    await press('Transcribe audio evidence');
    await press('Send audio');
    await screen.findByText('Transcription complete');
    // The consent is passed on as allowRemoteUpload, so the yes reaches the function that sends
    // the sound.
    expect(transcribeAudio).toHaveBeenCalledWith({ uri: sound.uri, fileName: 'bus.m4a', allowRemoteUpload: true });
    expect(screen.getByLabelText('Transcript')).toHaveDisplayValue('Shuka hapa');
    expect(await stored()).toMatchObject([{ transcript: 'Shuka hapa' }]);
  });
});

test('requests for privacy show only where this build offers them, and are kept', async () => {
  await openStep({ mediaFiles: [photo] });
  expect(screen.queryByText('Privacy request')).toBeNull();
  // Turns on one feature for this test; restoreAllMocks in afterEach puts the old value back. The
  // cast lets a single flag be replaced by its name.
  jest.replaceProperty(FEATURE_VISIBILITY as Record<string, boolean>, 'evidenceFaceBlur', true);
  await openStep();
  await press('Open privacy request options');
  await fireEvent.press(screen.getByRole('switch', { name: 'Request face blur' }));
  // Face blur was switched on by itself, so the request for encryption must stay hidden.
  expect(screen.queryByText('Request file encryption')).toBeNull();
  await press('Done');
  await screen.findByText('1 privacy');
  expect(await draftStorage.getDraft('a')).toMatchObject({ privacySettings: { blurFaces: true } });
});

test('without a draft nothing is recorded, and the person knows why', async () => {
  const container = await renderScreens({ MainTabs: Report, Calculator: null });
  // An id of a single space stands for no draft at all, so it must not be opened or saved as one.
  await act(() => container.dispatch(StackActions.push('EvidenceDetail', { draftId: ' ' })));
  await screen.findByText(/No local draft is active/);
  expect(screen.queryByRole('button', { name: 'Choose media evidence type' })).toBeNull();
  // The button can still be pressed without a draft and answers with the reason, instead of doing
  // nothing.
  await press('Continue to review and next step');
  await screen.findByText('Draft still opening');
});

describe('the way on', () => {
  test('takes along what is still in the field', async () => {
    await openStep();
    expect(screen.getByText('Skip to review')).toBeOnTheScreen();
    // The text is typed and never submitted, so it is still in the field when the button is
    // pressed.
    await fireEvent.changeText(screen.getByLabelText('Text evidence'), 'He said he knows my stage.');
    expect(screen.queryByText('Skip to review')).toBeNull();
    await press('Continue to review and next step');
    await screen.findByText('at ConsentGate');
    // The step is added after the two that were done, and the draft remembers the screen that
    // comes next.
    expect(await draftStorage.getDraft('a')).toMatchObject({
      textEvidence: 'He said he knows my stage.',
      completedSteps: ['WhatHappened', 'WhereWhen', 'EvidenceDetail'],
      currentStep: 'ConsentGate',
    });
  });

  test('finds what was typed on the phone, however suddenly the app ends', async () => {
    await openStep();
    await fireEvent.changeText(screen.getByLabelText('Text evidence'), 'He said he knows my stage.');
    // Nothing but typing leads to this save: there is no press on a button and no way out of the
    // screen.
    await waitFor(async () => expect((await draftStorage.getDraft('a'))?.textEvidence).toMatch(/my stage/));
  });

  test('may skip a step that is empty', async () => {
    await openStep();
    await press('Skip to review');
    await screen.findByText('at ConsentGate');
    // Skipping marks the step as completed, in the same list as answering it does.
    expect(await draftStorage.getDraft('a')).toMatchObject({
      completedSteps: expect.arrayContaining(['EvidenceDetail']),
    });
  });

  test('says when the report is gone, and does not bring it back', async () => {
    await openStep();
    await act(() => draftStorage.deleteDraft('a'));
    await press('Continue to review and next step');
    // The reason is expected in two places on the screen, so finding just one would fail.
    expect(await screen.findAllByText('Local draft unavailable')).toHaveLength(2);
    // Pressing on with an open screen must not write the deleted draft back into the store.
    expect(await draftStorage.getAllDrafts()).toEqual([]);
  });

  test('stays when the phone cannot save', async () => {
    await openStep();
    phone.fail('database.run', new Error('disk full'));
    await press('Continue to review and next step');
    await screen.findByText('This phone is full. Free some space, then try again.');
    // A failed save keeps the person on the step, with the cause shown, so that going on never
    // leaves unsaved answers behind unnoticed.
    expect(screen.queryByText('at ConsentGate')).toBeNull();
  });
});

test('a report from a backup says which of its files are not on this phone', async () => {
  const uri = (name: string) => `${phone.documents}koralune-evidence/${name}`;
  // Of the three files in the report this is the one that exists on the phone.
  phone.files.set(uri('evidence-2.jpg'), new Uint8Array([1]));
  const file = (id: string, type: EvidenceMediaFile['type'], name: string): EvidenceMediaFile => ({
    ...{ id, type, uri: uri(name), fileName: name, size: 1, timestamp: new Date() },
  });
  await openStep({
    ...FIRST_STEPS,
    mediaFiles: [
      file('1', 'photo', 'evidence-1.jpg'),
      file('2', 'photo', 'evidence-2.jpg'),
      file('3', 'audio', 'a.aac'),
    ],
  });
  await screen.findByText('This photo is not on this phone.');
  // One warning belongs to the first photo and one to the audio file, each worded for its own
  // type.
  expect(screen.getAllByText(/is not on this phone\./)).toHaveLength(2);
  // The count covers what is really on the phone, which is 1 here though the report lists 3.
  screen.getByText(/^1 item added\. Everything here stays on this phone/);
});
