/*
 * Lists the evidence of a draft as a row of cards and runs what can be done to a single item:
 * annotate, transcribe, edit text and remove. Cards and the open panel both get their texts from
 * describe, which joins an item with its file place and its transcription state. Changes to text
 * and annotations go through edits.edit, while removal goes through select, the path whose busy
 * flag comes back as isBusy. Failures end in a toast, and the unsaved state of typed text also
 * stays visible in the panel.
 */
import { useRef, useState } from 'react';
import { FlatList, StyleSheet, View } from 'react-native';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import { removePersistentEvidence } from '~/features/drafts/files/evidenceFiles';
import type { EvidenceAnnotation, EvidenceMediaFile, ReportDraft } from '~/features/drafts/record/draftRecord';
import { EVIDENCE_DETAILS_COPY, EVIDENCE_STEP_COPY, REMOVE_EVIDENCE_CONFIRM } from '~/i18n/reportCopy';
import { appearance } from '~/phone/appearance';
import { EmptyState, SectionHeader, useToast } from '~/ui';
import { useUnchanged } from '~/ui/hooks/useUnchanged';
import { BroughtIntoView } from '~/ui/screens/BroughtIntoView';
import { layout, spacing } from '~/ui/theme/tokens';
import { EvidenceItemCard } from './EvidenceItemCard';
import { EvidenceItemPanel } from './EvidenceItemPanel';
import { buildEvidenceVaultItem, getEvidenceVaultUploadIncludedForDraft } from './evidenceVault';
import { PhotoAnnotationOverlay } from './PhotoAnnotationOverlay';
import type { EvidenceEdits } from './useEvidenceEdits';
import type { SelectEvidence } from './useEvidenceSelection';
import type { FilePlaces } from './useFilePlaces';
import { usePhotoAnnotation } from './usePhotoAnnotation';
import { useTranscription } from './useTranscription';

const COPY = EVIDENCE_STEP_COPY.items;

type EvidenceItemsProps = {
  draft: ReportDraft | null;
  edits: EvidenceEdits;
  places: FilePlaces;
  isBusy: boolean;
  select: SelectEvidence;
};

/** The evidence of a draft, and everything that can be done to a single piece of it. */
export function EvidenceItems({ draft, edits, places, isBusy, select }: EvidenceItemsProps) {
  const { show } = useToast();
  const { width } = appearance.useWindow();
  const { items } = edits;
  // The id is kept and not the item, so the panel reads the current item on each render and
  // disappears by itself once that item is gone.
  const [openId, setOpenId] = useState<string | null>(null);
  const photo = usePhotoAnnotation();
  // A transcript from the engine is stored by id through the same edits.edit as typed text, so it
  // reaches its own item whichever panel is open.
  const transcription = useTranscription((id, transcript) => edits.edit(id, { transcript }));
  // Cards depend on just these two fields of the draft. Passing the whole draft to describe would
  // tie them to unrelated changes, such as the written statement.
  const facts = useUnchanged({ privacySettings: draft?.privacySettings, draftStatus: draft?.status });
  const uploadIncluded = getEvidenceVaultUploadIncludedForDraft(draft);

  // Or each letter that is typed below would draw every card anew.
  const isDraftOpen = draft !== null;

  const list = useRef<FlatList>(null);
  // The item count at the last size change; null until the list has been laid out for the first
  // time.
  const known = useRef<number>(null);
  // Runs when the content size changes, since a new card has no room to scroll to before that. The
  // first call just records the count, so opening a filled list does not scroll. Going from 2 to 3
  // items scrolls to the end; going from 3 to 2 scrolls nowhere but records 2, so the next
  // addition is noticed. A size change with the same count leaves the position alone.
  function showNewest(listWidth: number) {
    if (known.current !== null && items.length > known.current) list.current?.scrollToOffset({ offset: listWidth });
    known.current = items.length;
  }

  // An item counts as missing just when its place says so. While the place is unknown, the card
  // shows neither the missing text nor the picture.
  const describe = (item: EvidenceMediaFile, index: number) => {
    const { status, error } = transcription.getState(item);
    return buildEvidenceVaultItem(item, index, {
      ...facts,
      uploadIncluded,
      isMissing: places.get(item.id) === 'missing',
      transcriptionStatus: status,
      transcriptionError: error,
    });
  };

  const tellNotSaved = () =>
    show({
      title: EVIDENCE_STEP_COPY.saveIncompleteTitle,
      message: EVIDENCE_STEP_COPY.tryAgainMessage,
      variant: 'error',
    });

  // Rejections are caught here, which lets the text fields start it with void for each change.
  async function type(id: string, change: { description: string } | { transcript: string }) {
    try {
      await edits.edit(id, change);
    } catch {
      // Shown once, not for every letter; the field keeps showing it.
      if (!edits.hasFailed) tellNotSaved();
    }
  }

  // Closes the panel before the overlay opens, so that the two are not stacked. From a card the
  // panel is closed already and the first step changes nothing.
  function annotate({ uri, annotations }: EvidenceMediaFile) {
    setOpenId(null);
    photo.openAnnotation(uri, annotations);
  }

  // The result tells the overlay whether the marks are dealt with. A thrown error gives a toast
  // and false, a falsy result from edit gives false without a toast, and success gives a toast and
  // true.
  async function saveAnnotations(annotations: EvidenceAnnotation[]): Promise<boolean> {
    // The photo tool knows its image by uri and not by id, so the item is looked up again here.
    const item = items.find(({ uri }) => uri === photo.currentImage);
    // With the item gone there is nothing left to store, so this ends as done and without a
    // success message.
    if (!item) return true;
    try {
      if (!(await edits.edit(item.id, { annotations }))) return false;
    } catch {
      tellNotSaved();
      return false;
    }
    const { annotationsSaved, annotationsAdded } = EVIDENCE_DETAILS_COPY;
    show({ title: annotationsSaved, message: annotationsAdded(annotations.length), variant: 'success' });
    return true;
  }

  // Asks first and enters select afterwards, so the evidence step is not marked busy while the
  // question is open.
  async function remove({ id, uri }: EvidenceMediaFile) {
    const { title, message, cancelLabel, confirmLabel } = REMOVE_EVIDENCE_CONFIRM;
    const answer = await confirmCenter.request({
      title,
      message,
      actions: [
        { id: 'cancel', label: cancelLabel, role: 'cancel' },
        { id: 'remove', label: confirmLabel, role: 'destructive' },
      ],
    });
    // Any answer but 'remove' ends here, so the files are touched on an explicit yes alone.
    if (answer !== 'remove') return;
    await select(async ({ draftId, isCurrent }) => {
      // The result is shown where the person can see it.
      setOpenId(null);
      // A rejection is turned into false, so both ways of failing lead to the same message below.
      // isCurrent is passed along for the removal to consult while it works.
      const isRemoved = await removePersistentEvidence({ draftId, mediaId: id, uri, isCurrent }).catch(() => false);
      // Once the draft is no longer the current one, a failure is not announced, as the message
      // would appear over something else.
      if (isRemoved || !isCurrent()) return;
      const { removeIncompleteTitle, tryAgainMessage } = EVIDENCE_STEP_COPY;
      show({ title: removeIncompleteTitle, message: tryAgainMessage, variant: 'error' });
    });
  }

  // With no panel open, or with its item removed, this is -1; items[-1] is undefined and no panel
  // is drawn.
  const openIndex = items.findIndex(({ id }) => id === openId);
  const open = items[openIndex];

  // A card is 72 narrower than the window, but at least 228 and at most 280 wide: a window of 320
  // gives 248, one of 390 gives 280, and one of 280 gives 228. Up to that limit the next card
  // peeks in, which shows that the row scrolls.
  return (
    <View style={styles.section}>
      <SectionHeader
        title={COPY.title(items.length)}
        description={transcription.isOffered ? COPY.captionWithTranscripts : COPY.caption}
      />
      {isDraftOpen && (
        <BroughtIntoView asked={items.length}>
          {items.length === 0 ? (
            <EmptyState icon="folder-open-outline" title={COPY.emptyTitle} message={COPY.emptyMessage} />
          ) : (
            <FlatList
              ref={list}
              horizontal
              onContentSizeChange={showNewest}
              data={items}
              keyExtractor={({ id }) => id}
              initialNumToRender={3}
              showsHorizontalScrollIndicator={false}
              style={styles.list}
              contentContainerStyle={styles.cards}
              renderItem={({ item, index }) => (
                <EvidenceItemCard
                  item={item}
                  vaultItem={describe(item, index)}
                  isFileHere={places.get(item.id) === 'here'}
                  position={index + 1}
                  hasTranscript={item.type === 'audio' && transcription.getState(item).status === 'success'}
                  width={Math.min(280, Math.max(228, width - 72))}
                  onAnnotate={() => annotate(item)}
                  onOpenDetails={() => setOpenId(item.id)}
                />
              )}
            />
          )}
        </BroughtIntoView>
      )}
      {open && (
        <EvidenceItemPanel
          item={open}
          vaultItem={describe(open, openIndex)}
          transcription={transcription.getState(open)}
          canTranscribe={transcription.isOffered}
          isUnsaved={edits.hasFailed}
          isBusy={isBusy}
          onClose={() => setOpenId(null)}
          onAnnotate={() => annotate(open)}
          onTranscribe={() => void transcription.transcribe(open)}
          onTranscriptChange={(transcript) => {
            // The transcriber hears of the change before it is stored, so its state for this item
            // is up to date when the edit causes a new render.
            transcription.noteEdit(open.id, transcript);
            void type(open.id, { transcript });
          }}
          onNotesChange={(description) => void type(open.id, { description })}
          onLeaveField={() => void edits.save().catch(tellNotSaved)}
          onRemove={() => void remove(open)}
        />
      )}
      <PhotoAnnotationOverlay
        visible={photo.visible}
        imageUri={photo.currentImage ?? ''}
        annotations={photo.annotations}
        onClose={photo.closeAnnotation}
        onSave={saveAnnotations}
      />
    </View>
  );
}

/**
 * The padding of cards equals the negative margin of list. The first card therefore still lines up
 * with the column at rest.
 */
const styles = StyleSheet.create({
  section: { gap: spacing.sm },
  // Cards scroll to the edge of the screen, not only to the edge of the column.
  list: { marginHorizontal: -layout.screenGutter },
  cards: { gap: spacing.sm, paddingHorizontal: layout.screenGutter },
});
