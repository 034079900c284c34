// Answers a conversation with the model on the phone.
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { getAssistantLanguageCopy, getAssistantLanguageInstruction } from '~/i18n/assistantCopy';
import { LOCAL_ASSISTANT_STATUS_COPY as COPY, getLocalAiPilotCopy, LOCAL_QUICK_REPLY_LABEL } from '~/i18n/localAiCopy';
import { getCachedRamClass } from '../deviceFacts';
import { categorizeLocalAiFailure, classifyLocalAiFailure } from '../failures';
import type { LargeModelDownloadAuthorization } from '../files/downloadAuthorization';
import { assertAssistantEnabled, localAssistantConfig } from '../localAssistantConfig';
import type { LocalModelConfig } from '../models/localModels';
import {
  describeLocalAssistantFailure,
  emitArtifactBlockedState,
  getActiveLocalModelConfig,
  getRuntimeArtifactBlocker,
  unloadLocalAssistantRuntime,
} from './activeModel';
import { emitReady, emitState, getLocalAssistantStatus } from './assistantStatus';
import type { AssistantConversationTurn } from './modelBridge';
import { LocalModelGenerationStoppedError, localModelEngine } from './modelEngine';
import {
  adaptProgress,
  isLocalAssistantPreparationCancelledError,
  isLocalAssistantPreparationPausedError,
  type OnPercent,
  prepareLocalAssistant,
} from './preparation';

export type { AssistantConversationTurn } from './modelBridge';

/**
 * Turns a conversation into one answer: a plain greeting gets a fixed text, and anything else
 * prepares the model, generates and loses its markdown. Each request puts its own mark in
 * runningReplies; cancelActiveLocalAssistantReply sets all marks, and the request looks at its own
 * between the long waits. Failures pass through settleFailure, which first brings the status in
 * line with what is still loaded or on the phone and then hands back the error to throw.
 */
export type LocalAssistantReply = {
  content: string;
  /** Set only if something else than the model answered. */
  sourceLabel?: string;
};

export type LocalAssistantReplyOptions = {
  /**
   * Chooses the instruction to the model, the greeting and the fallback text.
   */
  languageCode?: string;
  downloadAuthorization?: LargeModelDownloadAuthorization;
  temperature?: number;
  maxTokens?: number;
};

/**
 * Counts turns of the conversation only; with the system instruction in front, the model gets at
 * most five.
 */
const KEPT_TURNS = 4;
const LONGEST_TURN = 650;
/**
 * Two ends of 313 characters and the 7 of the marker make 633, so a shortened turn stays below the
 * limit of 650.
 */
const KEPT_END = 313;
const GREETINGS = ['hi', 'hello', 'hey', 'habari', 'mambo', 'sasa', 'good morning', 'good afternoon', 'good evening'];
/** Error messages with these words mean that the loaded model can't be trusted any more. */
const FATAL_WORDS = ['failed to initialize', 'failed to load', 'init', 'native module', 'context', 'release'];

/**
 * An object for each request, so that it can be marked from outside and removed by identity.
 */
type RunningReply = { isStopped: boolean };
const runningReplies = new Set<RunningReply>();

export async function generateLocalAssistantReply(
  turns: readonly AssistantConversationTurn[],
  options: LocalAssistantReplyOptions = {},
  onPercent?: OnPercent,
): Promise<LocalAssistantReply> {
  assertAssistantEnabled();
  const entry = getActiveLocalModelConfig();
  const reply: RunningReply = { isStopped: false };
  runningReplies.add(reply);
  const stopIfAsked = () => {
    if (reply.isStopped) throw new LocalModelGenerationStoppedError();
  };
  try {
    const blocker = emitArtifactBlockedState(entry);
    if (blocker) throw new Error(blocker);
    // Answered before the preparation, so a greeting works even when the model hasn't been
    // downloaded. A blocked model still refuses, because that check comes first.
    const greeting = buildFastLocalAssistantReply(turns, options.languageCode);
    if (greeting) return greeting;
    await prepareLocalAssistant(onPercent, options.downloadAuthorization);
    // Stopping a reply doesn't interrupt the preparation, so the mark is read once that is over.
    // The model stays loaded for the next question.
    stopIfAsked();
    const text = await localModelEngine.generateResponse(
      entry,
      buildLanguageAwareLocalAssistantConversation(turns, options.languageCode),
      {
        ...options,
        allowRealLiteRtLmRuntime: localAssistantConfig.allowRealLiteRtLmRuntime,
        // A function rather than the current value, because the mark may be set while the engine
        // is still loading.
        isStopped: () => reply.isStopped,
      },
      adaptProgress(onPercent),
    );
    // The bridge may return text in spite of a cancel; it is dropped here.
    stopIfAsked();
    return { content: toUserFacingAssistantText(text, options.languageCode) };
  } catch (error) {
    // Waited for, so that the status is already correct when the caller sees the error.
    throw await settleFailure(entry, reply.isStopped, error);
  } finally {
    runningReplies.delete(reply);
  }
}

/** Stops every running reply; true when there was one. */
export function cancelActiveLocalAssistantReply(): boolean {
  // The marks are set before the model is cancelled, so that an error caused by the cancel is
  // recognised as a stop.
  for (const reply of runningReplies) reply.isStopped = true;
  const wasWriting = localModelEngine.cancelActiveGeneration();
  // During a preparation nothing is being written yet, but a waiting request still counts as
  // stopped.
  return wasWriting || runningReplies.size > 0;
}

export function isLocalAssistantReplyStoppedError(error: unknown): boolean {
  // Compares the name set in LocalModelGenerationStoppedError, so the two texts have to change
  // together.
  return error instanceof Error && error.name === 'LocalModelGenerationStoppedError';
}

/** The last turns, each cut in its middle when it is long. */
export function compactLocalAssistantConversation(
  turns: readonly AssistantConversationTurn[],
): AssistantConversationTurn[] {
  // Blank turns are removed before the last four are taken, so they don't use up a place.
  return turns
    .map(({ role, content }) => ({ role, content: content.trim() }))
    .filter(({ content }) => content !== '')
    .slice(-KEPT_TURNS)
    .map(({ role, content }) => ({
      role,
      content:
        content.length > LONGEST_TURN ? `${content.slice(0, KEPT_END)}\n[...]\n${content.slice(-KEPT_END)}` : content,
    }));
}

export async function transcribeWithLocalAssistant(
  uri: string,
  options: LocalAssistantReplyOptions = {},
  onPercent?: OnPercent,
): Promise<string> {
  assertAssistantEnabled();
  const entry = getActiveLocalModelConfig();
  const blocker = emitArtifactBlockedState(entry);
  if (blocker) throw new Error(blocker);
  // Checked before the preparation, so that no model is downloaded or loaded for something it
  // can't do.
  if (!entry.capabilities.audioTranscription) {
    throw new Error(`${entry.label} does not support local audio transcription.`);
  }
  await prepareLocalAssistant(onPercent);
  return localModelEngine.transcribeAudio(entry, uri, options, adaptProgress(onPercent));
}

/** Answers a simple greeting without loading the model. */
export function buildFastLocalAssistantReply(
  turns: readonly AssistantConversationTurn[],
  languageCode?: string,
): LocalAssistantReply | null {
  // Takes the latest turn of the user, even if the assistant has spoken since.
  const last = turns.findLast(({ role }) => role === 'user')?.content ?? '';
  const words = last
    .trim()
    .toLowerCase()
    .replace(/[.!?\s]+$/, '');
  // The whole text has to match: " Hello!! " becomes "hello" and is answered, while "hello there"
  // goes to the model.
  if (!GREETINGS.includes(words)) return null;
  return { content: getAssistantLanguageCopy(languageCode).fastGreeting, sourceLabel: LOCAL_QUICK_REPLY_LABEL };
}

export function buildLanguageAwareLocalAssistantConversation(
  turns: readonly AssistantConversationTurn[],
  languageCode?: string,
): AssistantConversationTurn[] {
  // System turns from the caller are left out, so the instruction built here is the only one and
  // they don't push out real turns.
  return [
    { role: 'system', content: getAssistantLanguageInstruction(languageCode) },
    ...compactLocalAssistantConversation(turns.filter(({ role }) => role !== 'system')),
  ];
}

/** The model's answer without its markdown. */
export function toUserFacingAssistantText(text: string, languageCode?: string): string {
  // Fenced blocks go first, with their contents; the pattern for inline code would otherwise catch
  // their backticks. For example, "## **Hi** `x`" becomes "Hi x".
  const plain = text
    .replace(/```[\s\S]*?```/g, ' ')
    .replace(/`([^`]*)`/g, '$1')
    .replace(/\[([^\]]*)\]\([^)]*\)/g, '$1')
    .replace(/^#{1,6}\s+/gm, '')
    .replace(/\*\*([^*]+)\*\*/g, '$1')
    .replace(/__([^_]+)__/g, '$1')
    .replace(/\n{3,}/g, '\n\n')
    .trim();
  // An answer that was nothing but a code block is empty by now, and the person gets the fallback
  // text instead.
  return plain || getAssistantLanguageCopy(languageCode).fallbackReply;
}

export function isNonFatalLocalAssistantGenerationError(error: unknown): boolean {
  const message = String(error instanceof Error ? error.message : error).toLowerCase();
  // Looks for parts of words: "it was released while it loaded" contains "release" and is fatal,
  // while "Local assistant reply timed out." contains none of them. Rewording an error can
  // therefore change whether the model is unloaded.
  return !FATAL_WORDS.some((words) => message.includes(words));
}

/** Corrects the status and returns the error for the caller. */
async function settleFailure(entry: LocalModelConfig, isStopped: boolean, error: unknown): Promise<unknown> {
  // Read before anything below changes it, because later steps depend on how things stood at the
  // failure.
  const { modelDownloaded, percent, resumable } = getLocalAssistantStatus();
  const isLoaded = localModelEngine.isReady(entry);
  if (isStopped || isLocalAssistantReplyStoppedError(error)) {
    // A verified model stays ready after a stop. If only the files are complete, the status
    // returns to downloaded; otherwise it is left alone.
    if (isLoaded) emitReady();
    else if (modelDownloaded) emitState({ state: 'downloaded', percent: 100, resumable: false });
    // A cancelled bridge may fail with an error of its own, which is replaced so that callers can
    // recognise the stop.
    return isLocalAssistantReplyStoppedError(error) ? error : new LocalModelGenerationStoppedError();
  }
  // Pausing or cancelling the download has already set the status.
  if (isLocalAssistantPreparationPausedError(error) || isLocalAssistantPreparationCancelledError(error)) return error;
  if (getRuntimeArtifactBlocker(entry)) return error;
  noteFailure('local assistant generation failed', error);
  // The model is kept in memory and the status stays ready, with a note about the failed reply, so
  // the next question needs no new load.
  if (modelDownloaded && isLoaded && isNonFatalLocalAssistantGenerationError(error)) {
    const isMemory = categorizeLocalAiFailure(classifyLocalAiFailure(error), getCachedRamClass()) === 'memory';
    emitReady({ error: isMemory ? getLocalAiPilotCopy().failure.statusMessage('memory', true) : COPY.replyStopped });
    return error;
  }
  // The runtime can't be relied on here, so it is unloaded before the status changes. With
  // complete files the status becomes downloaded, and the next request loads the model again.
  await unloadLocalAssistantRuntime('local assistant runtime unload after generation failure failed');
  emitState({
    state: modelDownloaded ? 'downloaded' : 'error',
    percent: modelDownloaded ? 100 : percent,
    modelDownloaded,
    resumable,
    error: describeLocalAssistantFailure(error, modelDownloaded, modelDownloaded ? COPY.replyFailed : COPY.setupFailed),
  });
  return error;
}
