/*
 * Draws a photo as large as its room allows and lays the marks over it, with positions kept in
 * percent so that they hold at any size. The picture's natural size arrives when it loads; it sets
 * the shape of the frame and also switches on the tap area. A tap is turned into percent and
 * handed to onPlace, and a press on a mark goes to onRemove. The marks themselves belong to the
 * parent, which passes the list back in.
 */
import { useState } from 'react';
import { type GestureResponderEvent, Image, StyleSheet, View } from 'react-native';
import type { EvidenceAnnotation } from '~/features/drafts/record/draftRecord';
import { PHOTO_ANNOTATION_COPY as COPY } from '~/i18n/reportCopy';
import { Touchable } from '~/ui/actions/Touchable';
import { Icon, type IconName } from '~/ui/text/Icon';
import { borders, touchTargets } from '~/ui/theme/tokens';
import { describeAnnotation } from './photoAnnotations';
import { useViewUri } from './useViewUri';
import { whenPictureLoads } from './whenPictureLoads';

/** The colours are the same in every theme, because they are drawn on a photo. */
export const MARK_LOOKS: Record<EvidenceAnnotation['type'], { color: string; icon: IconName }> = {
  blur: { color: '#EF4444', icon: 'eye-off' },
  highlight: { color: '#F59E0B', icon: 'star' },
  note: { color: '#3B82F6', icon: 'chatbubble' },
};

type Size = { width: number; height: number };

export type AnnotatedPictureProps = {
  uri: string;
  annotations: readonly EvidenceAnnotation[];
  /** The space that the picture may fill. */
  room: Size;
  /**
   * Takes away the tap area and turns the marks into plain images, while disabled leaves both in
   * place and makes them ignore presses.
   */
  readonly: boolean;
  disabled: boolean;
  /** In percent of the picture. */
  onPlace: (x: number, y: number) => void;
  onRemove: (annotation: EvidenceAnnotation) => void;
};

export function AnnotatedPicture({
  uri,
  annotations,
  room,
  readonly,
  disabled,
  onPlace,
  onRemove,
}: AnnotatedPictureProps) {
  // While this gives nothing, no image is mounted, so no size arrives and no mark can be placed.
  const shownUri = useViewUri(uri);
  const [natural, setNatural] = useState<Size | null>(null);
  // Before the picture has loaded the frame takes a 4:3 shape, so marks that exist already have a
  // frame to sit in; they shift if the real shape differs.
  const { width, height } = fitInto(room, natural ?? { width: 4, height: 3 });

  const place = ({ nativeEvent: { locationX, locationY } }: GestureResponderEvent) => {
    // The tap area fills the frame, so dividing by the frame's size gives percent. In a frame 300
    // wide and 225 high, a tap at 75, 45 becomes 25, 20.
    if (!disabled) onPlace((locationX / width) * 100, (locationY / height) * 100);
  };

  return (
    <View style={{ width, height }}>
      {shownUri && (
        <Image
          source={{ uri: shownUri }}
          onLoad={whenPictureLoads(shownUri, setNatural)}
          resizeMode="contain"
          accessible
          accessibilityRole="image"
          accessibilityLabel={COPY.preview(annotations.length)}
          style={StyleSheet.absoluteFill}
        />
      )}
      {/* Until the picture's own shape is known, a tap would mark another place than the finger meant. */}
      {!readonly && natural && (
        <View
          testID="annotation-area"
          onStartShouldSetResponder={() => true}
          onResponderRelease={place}
          style={StyleSheet.absoluteFill}
        />
      )}
      {annotations.map((annotation) => (
        <Mark
          key={annotation.id}
          annotation={annotation}
          onRemove={readonly ? undefined : () => onRemove(annotation)}
          disabled={disabled}
        />
      ))}
    </View>
  );
}

/**
 * Takes the smaller of the two scales so that neither side overflows. A 4000 by 3000 picture in a
 * room of 300 by 400 gets min(0.075, 0.133), which makes it 300 by 225. A picture smaller than its
 * room is enlarged the same way.
 */
function fitInto(room: Size, picture: Size): Size {
  const scale = Math.min(room.width / picture.width, room.height / picture.height);
  return { width: picture.width * scale, height: picture.height * scale };
}

type MarkProps = { annotation: EvidenceAnnotation; disabled: boolean; onRemove?: () => void };

/**
 * Without onRemove the mark is an image with a description; with it, a button whose label speaks
 * of removal. The parent leaves onRemove out when the picture is readonly.
 */
function Mark({ annotation, disabled, onRemove }: MarkProps) {
  const { color, icon } = MARK_LOOKS[annotation.type];
  const description = describeAnnotation(annotation);
  // Percentages place the mark's top left corner, and the negative margins in the style then pull
  // its centre onto the point.
  const style = [styles.mark, { left: `${annotation.x}%`, top: `${annotation.y}%`, backgroundColor: color }] as const;
  const glyph = <Icon name={icon} size={22} color="white" />;
  if (!onRemove) {
    return (
      <View accessible accessibilityRole="image" accessibilityLabel={description} style={style}>
        {glyph}
      </View>
    );
  }
  return (
    <Touchable
      onPress={onRemove}
      disabled={disabled}
      accessibilityLabel={COPY.remove(description)}
      accessibilityHint={COPY.removeHint}
      style={style}
    >
      {glyph}
    </Touchable>
  );
}

/**
 * The mark is as large as the smallest comfortable touch target, since it doubles as the remove
 * button; margins and radius are derived from it.
 */
const SIZE = touchTargets.minimum;

const styles = StyleSheet.create({
  mark: {
    position: 'absolute',
    width: SIZE,
    height: SIZE,
    // The marker's centre is the marked point.
    marginLeft: -SIZE / 2,
    marginTop: -SIZE / 2,
    borderRadius: SIZE / 2,
    borderWidth: borders.emphasized,
    borderColor: 'white',
    alignItems: 'center',
    justifyContent: 'center',
  },
});
