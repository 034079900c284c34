// Nothing in the app uses this at present.
// A row for a record, with marks that show its state: in a column at the end, or below the texts on narrow phones.
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { appearance } from '~/phone/appearance';
import { ListRow, type ListRowProps } from '../rows/ListRow';
import { spacing } from '../theme/tokens';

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
