/*
 * Lets a person read, edit, save and export the statement of one report. While rendering, the hook
 * takes a snapshot of the draft and shows the statement compiled from it; typed text lives apart
 * from that in `edited`, which is null while the editor is closed. Changed text is also kept with
 * the draft as unsaved words, until a save writes it to `textEvidence` or the person leaves
 * without it. Accepting and closing must forget those words and allow the next leave before they
 * go back. Exports use the saved statement, so they refuse while there are changes.
 */
import { type RouteProp, useIsFocused, useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useState } from 'react';
import { copyText } from '~/core/copyText';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { confirm, notify } from '~/core/dialogs/dialogs';
import { useIsHere } from '~/core/useIsHere';
import { useKeptWords } from '~/core/useKeptWords';
import { formatCaseDateTime } from '~/features/cases/caseFormats';
import { hasUnsavedEdits, keepEdits, storeEdits } from '~/features/drafts/open/unsavedEdits';
import { useReport } from '~/features/drafts/open/useReport';
import { type CompiledPart, withCompiledParts } from '~/features/drafts/record/ownWords';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { STATEMENT_REVIEW_COPY as COPY } from '~/i18n/statementCopy';
import type { ReportStackParamList } from '~/navigation/routes';
import { useUnsavedWorkGuard } from '~/navigation/useUnsavedWorkGuard';
import { crypto } from '~/phone/crypto';
import { useToast } from '~/ui';
import { useBusy } from '~/ui/actions/useBusy';
import { useCorrectionNotice } from '~/ui/states/useCorrectionNotice';
import { cleanStatementFormat } from './maskStatement';
import {
  buildStatementReviewFromDraft,
  buildTranscriptSuggestions,
  type CompiledStatement,
  compiledPartsOf,
} from './statementCompiler';
import {
  createStatementPdfExport,
  createStatementStructuredExport,
  discardStatementExportFile,
  getStatementExportShareNotice,
  shareStatementExportFile,
} from './statementExport';
import { countStatementWords, getStatementReadingTime } from './statementLabels';

/**
 * "text" goes to the clipboard and makes no file; the other two are the file formats of the export
 * functions.
 */
export type StatementExportFormat = 'text' | 'pdf' | 'structured';
/**
 * Entries live in the state of this page and are not stored with the draft. A new snapshot starts
 * the list again.
 */
export type StatementHistoryEntry = {
  id: string;
  action: keyof typeof COPY.history.actions;
  timestamp: string;
  note: string;
};

/** What the report said when it was opened here. */
type Opened = {
  draftId: string;
  /**
   * Compared with the draft on each render to notice that the report has got newer words since.
   */
  textEvidence: string | undefined;
  statement: CompiledStatement | null;
  /** What the app put into it, and into the text in the editor. */
  compiledParts: CompiledPart[];
  /**
   * Stays the same when the statement is saved here; only a new snapshot replaces it.
   */
  firstText: string;
  suggestions: string[];
};

export function useStatementReview() {
  const navigation = useNavigation<NativeStackNavigationProp<ReportStackParamList, 'StatementReview'>>();
  const { params } = useRoute<RouteProp<ReportStackParamList, 'StatementReview'>>();
  const { show } = useToast();
  const correction = useCorrectionNotice();
  const isHere = useIsHere();

  const report = useReport(params?.draftId, { useActiveDraftFallback: false, tellsSaving: false });
  const draft = report.draftData;
  const [opened, setOpened] = useState<Opened | null>(null);
  /** The text in the editor, while it is open. */
  const [edited, setEdited] = useState<string | null>(null);
  const [history, setHistory] = useState<StatementHistoryEntry[]>([]);
  const [isExporting, runExport] = useBusy();
  const [isSaving, runSave] = useBusy();

  // The same page may be open above a case, too, and have saved newer words. It began with the text typed here, so none is lost.
  const isBehind = !useIsFocused() && !isSaving;
  // While somebody types on the page in front, newer words in the draft don't count, because a new
  // snapshot would replace the text in the editor.
  const isOutdated = (edited === null || isBehind) && opened?.textEvidence !== draft?.textEvidence;
  // Sets state while rendering, so React renders again before anything outdated is shown. The
  // snapshot must take over the very id and text compared here, or the condition would stay true
  // and rendering would never end.
  if (draft && (opened?.draftId !== draft.id || isOutdated)) {
    const compiled = buildStatementReviewFromDraft(draft);
    setOpened({
      draftId: draft.id,
      textEvidence: draft.textEvidence,
      statement: compiled,
      compiledParts: withCompiledParts(draft.unsavedCompiledParts, compiledPartsOf(draft)),
      firstText: compiled?.content ?? '',
      suggestions: buildTranscriptSuggestions(draft),
    });
    // Opens the editor again if unsaved words were kept with the draft. Without a statement, or
    // without such words, it stays closed.
    setEdited((compiled && draft.unsavedStatement) ?? null);
    setHistory(compiled ? [historyEntry('loaded', 'loaded', COPY.history.loaded)] : []);
  }

  const statement = (draft && opened?.statement) ?? null;
  const content = statement?.content ?? '';
  // Outer blanks are ignored, so opening the editor or adding a line break at the end is no change
  // and raises no question on leaving.
  const isChanged = edited !== null && edited.trim() !== content.trim();
  const unsavedText = isChanged ? edited : '';
  const forgetWords = useKeptWords(opened && unsavedText, async (text) => {
    if (!opened) return;
    // The compiled parts describe the text they are kept with, so both are stored together and
    // cleared together.
    const unsavedCompiledParts = text ? opened.compiledParts : undefined;
    await keepEdits(opened.draftId, { unsavedStatement: text || undefined, unsavedCompiledParts });
  });
  const { allowNextLeave } = useUnsavedWorkGuard(navigation, { unsavedText }, forgetWords);

  // Adds to the latest list, not to the one from this render, because it is often called after an
  // await.
  const addHistory = (action: StatementHistoryEntry['action'], note: string) =>
    setHistory((before) => [...before, historyEntry(String(Date.now()), action, note)]);

  // Throws if the text can't be stored. Both callers catch that and leave the editor as it is.
  async function saveStatementToDraft(text: string): Promise<void> {
    // Older notes that the phone has not taken yet belong to what is saved now, and would be stored over it later.
    if (opened && hasUnsavedEdits(opened.draftId)) await storeEdits(opened.draftId);
    // What nobody changed goes on following the report, and holds back none that is on its way.
    if (text === content.trim()) return;
    // The compiled parts are merged with those stored at that moment, not only with the
    // snapshot's. The same update clears the unsaved words, so they can't come back as a change
    // after the text is saved.
    const saved =
      opened &&
      (await draftStorage.updateExistingDraft(opened.draftId, ({ compiledParts }) => ({
        textEvidence: text,
        compiledParts: withCompiledParts(compiledParts, opened.compiledParts),
        unsavedStatement: undefined,
        unsavedCompiledParts: undefined,
      })));
    // Covers a missing snapshot as well as an update that returned nothing. Without this the
    // person would be told that the text is saved.
    if (!saved) throw new Error(COPY.noDraft);
    report.hold(saved);
    // Both figures follow from the new text: 450 words give 450 / 200, rounded up to 3 minutes.
    const wordCount = countStatementWords(text);
    // Takes over the saved `textEvidence`, so the comparison during rendering doesn't mistake this
    // save for newer words from elsewhere and start the history again.
    setOpened((before) =>
      before?.statement
        ? {
            ...before,
            textEvidence: saved.textEvidence,
            statement: {
              ...before.statement,
              content: text,
              isEdited: true,
              wordCount,
              readingTime: getStatementReadingTime(wordCount),
              timestamp: formatCaseDateTime(new Date()),
            },
          }
        : before,
    );
  }

  const tellSaveFailed = (error: unknown) => {
    noteFailure('statement could not be saved', error);
    show({ title: COPY.saveFailed, message: COPY.saveFailedMessage, variant: 'error' });
  };

  // Saves and stays on the page, whereas `acceptStatement` asks first and then leaves.
  async function saveChanges() {
    const text = edited?.trim() ?? '';
    if (!text) {
      correction.ask({ title: COPY.empty });
      return;
    }
    try {
      await saveStatementToDraft(text);
    } catch (error) {
      // Returns before the editor is closed, so the typed text is still there for another try.
      tellSaveFailed(error);
      return;
    }
    // What was typed while it was being saved stays in the editor.
    setEdited((now) => (now?.trim() === text ? null : now));
    addHistory('edited', COPY.history.edited);
    show({ title: COPY.saved, variant: 'success' });
  }

  async function acceptStatement() {
    // With the editor closed, the statement on the screen is what gets accepted.
    const text = edited === null ? content : edited.trim();
    if (!text) {
      correction.ask({ title: COPY.empty });
      return;
    }
    const { title, message, save } = COPY.saveQuestion;
    const isWanted = await confirm({ title, message, confirmLabel: save, cancelLabel: COPY.cancel, dismissible: true });
    if (!isWanted) return;
    try {
      await saveStatementToDraft(text);
    } catch (error) {
      tellSaveFailed(error);
      return;
    }
    // Comes after the save, so a failure keeps the words, and before the check below, so they are
    // dropped even if the person has left meanwhile.
    forgetWords();
    // The page may be gone after the question and the save. Going back then would close whatever
    // page is open instead.
    if (!isHere()) return;
    addHistory('accepted', COPY.history.accepted);
    show({ title: COPY.saved, message: COPY.savedMessage, variant: 'success' });
    allowNextLeave();
    navigation.goBack();
  }

  async function handleClose() {
    const { title, message } = COPY.closeQuestion;
    // Asks only if there are changes; otherwise the question is skipped and closing goes ahead.
    const isWanted =
      !isChanged ||
      (await confirm({
        title,
        message,
        confirmLabel: COPY.close,
        cancelLabel: COPY.cancel,
        destructive: true,
        dismissible: true,
      }));
    if (!isWanted || !isHere()) return;
    addHistory('closed', COPY.history.closed);
    // Must wait for the answer: a cancelled question has to leave the typed words where they are
    // kept.
    forgetWords();
    allowNextLeave();
    navigation.goBack();
  }

  async function handleExport(format: StatementExportFormat) {
    if (!statement || !draft) return;
    // The export would hold the saved statement and not the words in the editor, so the person is
    // told to save first.
    if (isChanged) {
      await notify(COPY.export.saveFirst);
      return;
    }
    if (format === 'text') {
      try {
        await copyText(content);
      } catch (error) {
        noteFailure('statement could not be copied', error);
        show({ title: COPY.export.failedTitle, message: COPY.export.copyFailed, variant: 'error' });
        return;
      }
      addHistory('exported', COPY.history.copied);
      show({ ...COPY.export.copied, variant: 'success' });
      return;
    }
    const create = format === 'pdf' ? createStatementPdfExport : createStatementStructuredExport;
    // Passing the statement on keeps the export from compiling the draft again, so the file holds
    // the text that is on the screen.
    const result = await create(draft, { statement });
    if (!result.success) {
      show({ title: COPY.export.failedTitle, message: result.error, variant: 'error', duration: 4500 });
      return;
    }
    // The phone's folder picker must not open over the calculator.
    if (!isHere()) return discardStatementExportFile(result.filePath);
    const kind = COPY.export.kinds[format];
    const shared = await shareStatementExportFile(result.filePath);
    // The folder picker can stay open for long, so presence is checked a second time before the
    // history and the notice change.
    if (!isHere()) return;
    const { shared: sharedNote, unavailable, local } = COPY.history;
    // Three outcomes are told apart: saved to a folder, no picker on the phone, and the rest. A
    // cancelled and a failed save share the last wording here; the notice below separates them.
    addHistory('exported', (shared.shared ? sharedNote : shared.unavailable ? unavailable : local)(kind));
    show(getStatementExportShareNotice(kind, result.fileName, shared));
  }

  return {
    isLoading: report.presence === 'opening',
    /** It is on this phone and can't be read now. */
    hasFailed: report.presence === 'unreadable',
    readAgain: report.readAgain,
    statement,
    firstText: opened?.firstText ?? '',
    suggestions: opened?.suggestions ?? [],
    edited,
    edit(text: string | null) {
      // The notice about empty text goes away as soon as the person types or closes the editor,
      // which is done by passing null.
      correction.clear();
      setEdited(text);
    },
    history,
    isExporting,
    isSaving,
    // Leaves without `allowNextLeave`, so the guard for unsaved work still applies, unlike in
    // `close`.
    goBack: () => navigation.goBack(),
    // Saving and accepting share one busy state, while exports have their own.
    saveChanges: () => runSave(saveChanges),
    acceptStatement: () => runSave(acceptStatement),
    close: () => void handleClose(),
    export: (format: StatementExportFormat) => runExport(() => handleExport(format)),
    cleanFormat() {
      // The result goes into the editor as unsaved text; the saved statement changes only when the
      // person saves.
      setEdited(cleanStatementFormat(content));
      show({ ...COPY.cleaned, variant: 'info' });
    },
    insert(sentence: string) {
      // A closed or empty editor starts from the shown statement. The sentence follows after a
      // blank line, and if there is no text yet, the filter drops the empty part so that the
      // sentence stands alone.
      setEdited([(edited || content).trim(), sentence].filter(Boolean).join('\n\n'));
      show({ title: COPY.inserted, variant: 'success' });
    },
  };
}

export type StatementReview = ReturnType<typeof useStatementReview>;

/**
 * The caller gives the id: the first entry has a fixed one, later ones use the current time in
 * milliseconds.
 */
function historyEntry(id: string, action: StatementHistoryEntry['action'], note: string): StatementHistoryEntry {
  return { id, action, note, timestamp: formatCaseDateTime(new Date()) };
}

/**
 * A checksum to prove later that the text is unchanged. It is always made of the whole text, never of the masked one.
 */
export function statementCheckCode(content: string): string {
  // One changed blank gives a different code, so compare only codes made from exactly the same
  // text. Both must be in capitals.
  return crypto.sha256(content).toUpperCase();
}
