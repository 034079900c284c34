// Chooses a number in steps, by dragging, by the arrow keys or by a screen reader's actions.
import { useRef, useState } from 'react';
import { type GestureResponderEvent, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { KIT_COPY } from '~/i18n/kitCopy';
import { useDrag } from '../actions/useDrag';
import { stepOnArrows } from '../screens/keyboard';
import { shadow } from '../theme/shadow';
import { useTheme } from '../theme/ThemeProvider';
import { borders, touchTargets } from '../theme/tokens';
import { stepFrom, valueAt } from './sliderSteps';

/** A finger that moved less has tapped. */
const SLIDES_AFTER = 8;

export type SliderProps = {
  /** The number is the first element of a list. */
  value: readonly number[];
  /**
   * Called with a new one-element list for each change, which during a drag means for each
   * movement, even when the value comes out the same as before.
   */
  onValueChange?: (value: number[]) => void;
  min?: number;
  max?: number;
  step?: number;
  disabled?: boolean;
  thumbSize?: number;
  accessibilityLabel?: string;
  style?: StyleProp<ViewStyle>;
  trackStyle?: StyleProp<ViewStyle>;
  activeTrackStyle?: StyleProp<ViewStyle>;
  thumbStyle?: StyleProp<ViewStyle>;
};

export function Slider({
  value: [given = 0],
  onValueChange,
  min = 0,
  max = 100,
  step = 1,
  disabled = false,
  thumbSize = 20,
  accessibilityLabel,
  style,
  trackStyle,
  activeTrackStyle,
  thumbStyle,
}: SliderProps) {
  const { colors } = useTheme();
  // Zero until the first layout. Until then touches change nothing and the thumb is not drawn,
  // since neither has a length to be measured against.
  const [trackWidth, setTrackWidth] = useState(0);
  const [value, setValue] = useState(given);
  // Remembers the last number the parent gave, so that only a new one replaces the local value.
  // Given 20 and dragged to 35, the slider shows 35 while the parent still passes 20; when it
  // passes 50, the slider jumps to 50. React allows setting state during rendering here because
  // the condition is false on the next pass.
  const [shownGiven, setShownGiven] = useState(given);
  if (shownGiven !== given) {
    setShownGiven(given);
    setValue(given);
  }

  const range = { min, max, step };
  // The local value changes first, so the thumb follows even if the parent does not pass the
  // number back.
  const change = (next: number) => {
    setValue(next);
    onValueChange?.([next]);
  };
  // The common path for arrow keys and screen reader actions. Both must respect disabled here,
  // because their handlers stay attached to a disabled slider.
  const adjust = (direction: 1 | -1) => {
    if (!disabled) change(stepFrom(value, direction, range));
  };
  const followFinger = (distance: number) => {
    if (trackWidth > 0) change(valueAt(distance, trackWidth, range));
  };

  // A swipe down the page may begin here, so the value follows only a finger that slides sideways, or one that just taps.
  const start = useRef(0);
  const noteStart = ({ nativeEvent }: GestureResponderEvent) => {
    // The touch is measured from the edge of the area, but the track begins half a thumb further
    // in. With a thumb of 20, a touch at 60 is 50 along the track.
    start.current = nativeEvent.locationX - thumbSize / 2;
  };
  const tap = useDrag(
    {
      onStartShouldSetPanResponder: () => !disabled,
      onPanResponderGrant: noteStart,
      // Decides on release, when the whole movement is known. Moved by 3 and 4, the finger
      // travelled 5 and has tapped; moved by 6 and 8, it travelled 10, and the value stays.
      onPanResponderRelease: (_, { dx, dy }) => {
        if (Math.hypot(dx, dy) < SLIDES_AFTER) followFinger(start.current);
      },
    },
    { isYielding: true },
  );
  const slide = useDrag({
    // A first touch goes to the area for taps, which lies inside; this only says that the slider is enabled.
    onStartShouldSetPanResponder: () => !disabled,
    // Takes over only when the sideways movement exceeds both the threshold and the vertical one.
    // With dx 12 and dy 5 the slider follows; with dx 12 and dy 20 the gesture is left to the
    // page.
    onMoveShouldSetPanResponder: (_, { dx, dy }) => !disabled && Math.abs(dx) > Math.max(SLIDES_AFTER, Math.abs(dy)),
    onPanResponderGrant: noteStart,
    // The distance is the start noted at the grant plus the movement since, so it does not depend
    // on which view the finger is over now.
    onPanResponderMove: (_, { dx }) => followFinger(start.current + dx),
  });

  // The filled length in points, held within the track even if the value lies outside the range:
  // 25 of 0 to 100 on a track of 200 gives 50. An empty or reversed range gives 0 instead of
  // dividing by zero. It also serves as the thumb's left edge: the track is inset by half a thumb,
  // so the thumb's centre lands on the end of the filled part.
  const position = max > min ? Math.min(Math.max((value - min) / (max - min), 0), 1) * trackWidth : 0;

  // The tap layer covers the whole area, padding included, so its touches share the area's origin.
  // The minimum height outranks the fixed one: a thumb of 50 makes the area at least 60 high.
  return (
    <View
      {...slide}
      {...stepOnArrows(adjust)}
      accessible
      focusable={!disabled}
      accessibilityRole="adjustable"
      accessibilityLabel={accessibilityLabel}
      accessibilityValue={{ min, max, now: value }}
      aria-valuemin={min}
      aria-valuemax={max}
      aria-valuenow={value}
      aria-disabled={disabled}
      accessibilityActions={[
        { name: 'increment', label: KIT_COPY.slider.increase },
        { name: 'decrement', label: KIT_COPY.slider.decrease },
      ]}
      onAccessibilityAction={({ nativeEvent: { actionName } }) => {
        if (actionName === 'increment') adjust(1);
        if (actionName === 'decrement') adjust(-1);
      }}
      style={[styles.area, { minHeight: thumbSize + 10, paddingHorizontal: thumbSize / 2 }, style]}
    >
      <View {...tap} style={StyleSheet.absoluteFill} />
      <View
        onLayout={(event) => setTrackWidth(event.nativeEvent.layout.width)}
        style={[styles.track, { backgroundColor: colors.chipDisabledBorder }, trackStyle]}
      >
        <View
          style={[
            styles.active,
            { width: position, backgroundColor: disabled ? colors.mutedForeground : colors.primary },
            activeTrackStyle,
          ]}
        />
      </View>
      {trackWidth > 0 && (
        <View
          style={[
            styles.thumb,
            shadow('raised'),
            { width: thumbSize, height: thumbSize, borderRadius: thumbSize / 2, left: position },
            {
              backgroundColor: disabled ? colors.muted : colors.background,
              borderColor: disabled ? colors.input : colors.primary,
            },
            thumbStyle,
          ]}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  area: { height: touchTargets.minimum, justifyContent: 'center', userSelect: 'none' },
  // Only the whole area receives touches, so that their position is measured from its edge.
  track: { height: 4, borderRadius: 2, pointerEvents: 'none' },
  active: { height: 4, borderRadius: 2 },
  thumb: { position: 'absolute', borderWidth: borders.emphasized, pointerEvents: 'none' },
});
