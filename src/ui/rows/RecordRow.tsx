// The row of one of the app's records, with the marks that tell its state: in a column at its end, or in
// a line under its texts where a phone has no room for both.
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { appearance } from '../../phone/appearance';
import { spacing } from '../theme/tokens';
import { ListRow, type ListRowProps } from './ListRow';

const ROOMY_WIDTH = 480;

export function RecordRow({ marks, ...row }: Omit<ListRowProps, 'trailing' | 'trailingBelow'> & { marks: ReactNode }) {
  const { width, fontScale } = appearance.useWindow();
  const isRoomy = width / fontScale >= ROOMY_WIDTH;
  return (
    <ListRow
      {...row}
      trailingBelow={!isRoomy}
      trailing={<View style={[styles.marks, isRoomy && styles.column]}>{marks}</View>}
    />
  );
}

const styles = StyleSheet.create({
  marks: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: spacing.xs },
  column: { justifyContent: 'flex-end', maxWidth: 132 },
});
