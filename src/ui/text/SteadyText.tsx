// A text that changes by itself, in a room that is there before it and stays after it. So nothing that
// can be pressed moves away under a finger.
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText, type AppTextProps } from './AppText';

type SteadyTextProps = Omit<AppTextProps, 'children'> & {
  children?: ReactNode;
  /** The longest of the texts that it may show. */
  longest: string;
  /** It belongs to what stands below its room, not above. */
  atEnd?: boolean;
};

export function SteadyText({ children, longest, atEnd = false, style, ...text }: SteadyTextProps) {
  return (
    <View>
      <AppText
        aria-hidden
        importantForAccessibility="no-hide-descendants"
        type={text.type}
        maxFontSizeMultiplier={text.maxFontSizeMultiplier}
        style={[style, styles.unseen]}
      >
        {typeof children === 'string' && children.length > longest.length ? children : longest}
      </AppText>
      {children ? (
        <View style={[StyleSheet.absoluteFill, atEnd && styles.atEnd]}>
          <AppText {...text} style={style}>
            {children}
          </AppText>
        </View>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({ unseen: { opacity: 0 }, atEnd: { justifyContent: 'flex-end' } });
