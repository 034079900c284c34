/*
 * Lets a person put marks on a photo, by tapping the picture or with buttons for preset places,
 * and take them off again. Both ways of adding go through `place` and both ways of removing
 * through `remove`, which change a single array held by the open editor. The parent learns nothing
 * of it until Save passes that array to `onSave`; Cancel, the close button and Android's back
 * button drop it. While a save runs, marks and tools are locked, but closing remains possible, so
 * the answer may arrive after the editor has gone.
 */
import { use, useEffect, useRef, useState } from 'react';
import { type HostInstance, Modal, ScrollView, StyleSheet, View } from 'react-native';
import type { EvidenceAnnotation } from '~/features/drafts/record/draftRecord';
import { PHOTO_ANNOTATION_COPY as COPY } from '~/i18n/reportCopy';
import { appearance } from '~/phone/appearance';
import { Button, IconButton } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import { useBusy } from '~/ui/actions/useBusy';
import { AccessibilityManager } from '~/ui/hooks/AccessibilityManager';
import { LayerGestures } from '~/ui/panels/ModalLayer';
import { useInsets } from '~/ui/screens/useInsets';
import { AppText } from '~/ui/text/AppText';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, layout, radii, spacing, touchTargets, typography } from '~/ui/theme/tokens';
import { AnnotatedPicture, MARK_LOOKS } from './AnnotatedPicture';
import {
  ANNOTATION_PRESET_POSITIONS,
  type AnnotationPreset,
  createCoordinateAnnotation,
  createPresetAnnotation,
  describeAnnotation,
} from './photoAnnotations';

type Tool = EvidenceAnnotation['type'];
const TOOLS: readonly Tool[] = ['blur', 'highlight', 'note'];
/**
 * The buttons for preset places stand in the order of these keys.
 */
const PRESETS = Object.keys(ANNOTATION_PRESET_POSITIONS) as AnnotationPreset[];

export type PhotoAnnotationOverlayProps = {
  visible: boolean;
  /**
   * Also tells one editor from the next: another address while it is open starts a new editor, and
   * unsaved marks are lost.
   */
  imageUri: string;
  /** The marks that the editor starts with. */
  annotations?: readonly EvidenceAnnotation[];
  /**
   * Called on Cancel, close and back, and after a successful save. The parent has to answer by
   * setting `visible` to false, as the editor doesn't hide itself.
   */
  onClose: () => void;
  /** False, or a rejection, means "not saved" and keeps the editor open. */
  onSave?: (annotations: EvidenceAnnotation[]) => unknown;
  /**
   * Leaves out the tools, the list of marks and the Save button.
   */
  readonly?: boolean;
};

/**
 * A full-screen editor to mark places on a photo. Each time it opens with fresh content; only the chosen tool is
 * remembered.
 */
export function PhotoAnnotationOverlay({ visible, ...editor }: PhotoAnnotationOverlayProps) {
  // Kept here and not in `Editor`, which is unmounted at each closing and would forget it.
  const [tool, setTool] = useState<Tool>('blur');
  // When hidden, the editor is unmounted, not just invisible. Its marks, its failure message and
  // its wait for a save therefore end with it, and the next opening reads `annotations` anew.
  return visible && <Editor key={editor.imageUri} {...editor} tool={tool} onTool={setTool} />;
}

/** Of the title, the tools and the buttons in usual type. */
const ROOM_FOR_TOOLS = 320;

type EditorProps = Omit<PhotoAnnotationOverlayProps, 'visible'> & { tool: Tool; onTool: (tool: Tool) => void };

function Editor({ imageUri, annotations = [], onClose, onSave, readonly = false, tool, onTool }: EditorProps) {
  const { colors } = useTheme();
  const { width, height, fontScale } = appearance.useWindow();
  const insets = useInsets();
  const title = useRef<HostInstance>(null);
  // Read once, at mounting. If the parent passes other `annotations` while the same photo is open,
  // the marks being edited stay as they are.
  const [marks, setMarks] = useState<EvidenceAnnotation[]>([...annotations]);
  const [isSaving, run] = useBusy();
  const [hasFailed, setFailed] = useState(false);
  const count = useRef(0);

  // If the editor was closed meanwhile, nobody needs the result.
  const isOpen = useRef(true);
  // Set to true here too, because React's Strict Mode runs the cleanup and then the effect again
  // on the same ref in development. Without this line the ref would stay false and no save could
  // close the editor.
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  // The caller decides type and place, and this function supplies the id. The counter keeps ids
  // apart when two marks are made within the same millisecond: they end in `-1` and `-2`. It may
  // start again at each opening, because the time differs by then.
  const place = (create: (id: string) => EvidenceAnnotation) => {
    count.current += 1;
    const mark = create(`annotation-${Date.now()}-${count.current}`);
    setMarks((before) => [...before, mark]);
  };
  // Goes by id, so two marks sharing one would vanish together.
  const remove = ({ id }: EvidenceAnnotation) => setMarks((before) => before.filter((mark) => mark.id !== id));

  // Takes away the old failure message, then waits for the answer. The check of `isOpen` must come
  // after the wait and before `onClose`: by then the person may have cancelled and opened another
  // photo, and a late call would close that one. Without an `onSave` the answer counts as saved,
  // and the editor closes.
  const save = () =>
    run(async () => {
      setFailed(false);
      const isSaved = await answerOf(() => onSave?.(marks));
      if (!isOpen.current) return;
      if (isSaved) onClose();
      else setFailed(true);
    });

  // The tools must peep out below it on a small phone too, or nobody would look for them.
  const clearHeight = height - insets.top - insets.bottom;
  // The picture gets what the tools leave over, but between 40% and 60% of the clear height. With
  // 600 clear and usual type, 600 - 320 = 280 lies between 240 and 360 and is used. With 800 clear
  // and type twice as large, 800 - 640 = 160 is too little, so the picture gets 320 and the tools
  // scroll.
  const pictureHeight = Math.min(
    clearHeight * 0.6,
    Math.max(clearHeight * 0.4, clearHeight - ROOM_FOR_TOOLS * fontScale),
  );

  // The second button is twice as wide as the first, unless the labels need a row each.
  const share = (parts: number) => ({ flexGrow: parts, flexBasis: parts * 84 * fontScale });

  // Header and footer stand outside the scroll view, so closing and saving stay in reach however
  // long the list of marks grows. On showing, the screen reader's focus is sent to the title.
  return (
    <Modal
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      aria-label={readonly ? COPY.viewTitle : COPY.editTitle}
      onShow={() => AccessibilityManager.focusElement(title)}
      onRequestClose={onClose}
    >
      <View accessibilityViewIsModal style={[styles.window, { paddingTop: insets.top }]} {...use(LayerGestures)}>
        <View style={styles.header}>
          <AppText ref={title} accessibilityRole="header" style={styles.title}>
            {readonly ? COPY.viewTitle : COPY.editTitle}
          </AppText>
          <IconButton
            icon="close"
            variant="secondary"
            accessibilityLabel={COPY.close}
            accessibilityHint={COPY.closeHint}
            onPress={onClose}
            style={styles.close}
          />
        </View>

        <ScrollView style={styles.fill} contentContainerStyle={styles.scrolled}>
          <View style={styles.pictureRoom}>
            <AnnotatedPicture
              uri={imageUri}
              annotations={marks}
              room={{ width: width - 2 * layout.screenGutter, height: pictureHeight }}
              readonly={readonly}
              disabled={isSaving}
              onPlace={(x, y) => place((id) => createCoordinateAnnotation(tool, x, y, id))}
              onRemove={remove}
            />
          </View>
          {!readonly && (
            <View style={[styles.panel, { backgroundColor: colors.surface }]}>
              <AppText type="bodyS">{COPY.hidesNothing}</AppText>
              <View accessibilityRole="radiogroup" accessibilityLabel={COPY.tools} style={styles.row}>
                {TOOLS.map((type) => (
                  <ToolChoice
                    key={type}
                    type={type}
                    selected={type === tool}
                    disabled={isSaving}
                    onPress={() => onTool(type)}
                  />
                ))}
              </View>
              <View style={styles.texts}>
                <AppText type="label">{COPY.placement}</AppText>
                <AppText type="bodyS" tone="textSecondary">
                  {COPY.placementHelper}
                </AppText>
              </View>
              <View style={styles.row}>
                {PRESETS.map((preset) => (
                  <Button
                    key={preset}
                    title={COPY.addAt(preset)}
                    accessibilityHint={COPY.addAtHint(tool, preset)}
                    variant="outline"
                    size="sm"
                    disabled={isSaving}
                    onPress={() => place((id) => createPresetAnnotation(tool, preset, id))}
                  />
                ))}
              </View>
              {marks.length > 0 && <MarkList marks={marks} disabled={isSaving} onRemove={remove} />}
            </View>
          )}
        </ScrollView>

        <View style={[styles.footer, { backgroundColor: colors.surface, borderTopColor: colors.divider }]}>
          {hasFailed && (
            <AppText accessibilityRole="alert" type="bodyS" tone="destructive">
              {COPY.saveFailed}
            </AppText>
          )}
          <View style={[styles.row, { paddingBottom: insets.bottom }]}>
            <Button title={COPY.cancel} variant="outline" onPress={onClose} style={share(1)} />
            {!readonly && (
              <Button title={COPY.save(marks.length)} loading={isSaving} onPress={() => void save()} style={share(2)} />
            )}
          </View>
        </View>
      </View>
    </Modal>
  );
}

/**
 * Turns whatever `onSave` does into yes or no. The call happens inside the `try`, so an error
 * thrown at once is caught as well as a rejected promise. Just a literal `false` means "not
 * saved": a handler that returns nothing, null or 0 counts as a success.
 */
async function answerOf(save: () => unknown): Promise<boolean> {
  try {
    return (await save()) !== false;
  } catch {
    return false;
  }
}

type ToolChoiceProps = { type: Tool; selected: boolean; disabled: boolean; onPress: () => void };

/**
 * The chosen tool has a thicker border. The others get the difference as a margin, so that nothing
 * shifts when the choice moves: with borders of 2 and 1, both take up 2 on each side.
 */
function ToolChoice({ type, selected, disabled, onPress }: ToolChoiceProps) {
  const { colors } = useTheme();
  const { icon, color } = MARK_LOOKS[type];
  const name = COPY.toolNames[type];
  return (
    <Touchable
      onPress={onPress}
      disabled={disabled}
      accessibilityRole="radio"
      accessibilityLabel={COPY.toolLabel(name)}
      accessibilityState={{ checked: selected }}
      style={[
        styles.tool,
        selected
          ? { borderColor: colors.primary, borderWidth: borders.emphasized, backgroundColor: colors.primaryMuted }
          : { borderColor: colors.divider, margin: borders.emphasized - borders.standard },
      ]}
    >
      <Icon name={icon} size={20} color={selected ? color : colors.textSecondary} />
      <AppText type="labelMedium">{name}</AppText>
    </Touchable>
  );
}

type MarkListProps = {
  marks: readonly EvidenceAnnotation[];
  disabled: boolean;
  onRemove: (mark: EvidenceAnnotation) => void;
};

/**
 * Gives each mark a row with its own button, which is easier to hit than a mark lying under others
 * on the picture. It scrolls inside the editor's scroll view, for which Android needs
 * `nestedScrollEnabled`, and its limited height keeps many marks from stretching the panel.
 */
function MarkList({ marks, disabled, onRemove }: MarkListProps) {
  return (
    <ScrollView nestedScrollEnabled accessibilityLabel={COPY.current} style={styles.list}>
      {marks.map((mark) => {
        const description = describeAnnotation(mark);
        return (
          <View key={mark.id} style={styles.listRow}>
            <AppText type="bodyS" style={styles.fill}>
              {description}
            </AppText>
            <IconButton
              icon="trash-outline"
              accessibilityLabel={COPY.remove(description)}
              disabled={disabled}
              onPress={() => onRemove(mark)}
            />
          </View>
        );
      })}
    </ScrollView>
  );
}

/**
 * `scrolled` fills at least the whole scroll view, so on a tall screen the panel rests against the
 * footer and the spare room lies above it.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  // Dark in every theme, because photos are easiest to see that way.
  window: { flex: 1, backgroundColor: 'rgba(0, 0, 0, 0.9)' },
  header: { flexDirection: 'row', alignItems: 'center', gap: spacing.sm, padding: spacing.sm },
  title: { ...typography.titleL, flex: 1, color: 'white', paddingLeft: spacing.xxs },
  close: { borderRadius: radii.round },
  scrolled: { flexGrow: 1, justifyContent: 'space-between' },
  // Half of a mark may lie outside the picture.
  pictureRoom: { alignItems: 'center', paddingVertical: touchTargets.minimum / 2 },
  panel: {
    gap: spacing.sm,
    padding: spacing.md,
    borderTopLeftRadius: radii.sheet,
    borderTopRightRadius: radii.sheet,
  },
  texts: { gap: spacing.xxs },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
  tool: {
    flexGrow: 1,
    minHeight: touchTargets.minimum,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: spacing.xs,
    paddingHorizontal: spacing.sm,
    borderRadius: radii.button,
    borderWidth: borders.standard,
  },
  list: { maxHeight: 116 },
  listRow: { flexDirection: 'row', alignItems: 'center', gap: spacing.xs },
  footer: { gap: spacing.xs, padding: spacing.sm, borderTopWidth: borders.hairline },
});
