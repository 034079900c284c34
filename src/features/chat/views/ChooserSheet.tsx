/*
 * Frames whatever it is given in a sheet with a title and a close button. It has no closed state:
 * it is open for as long as it is mounted, so the parent must take it away when onClose is called.
 */
import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import type { OnlineAssistantCopy } from '~/i18n/onlineAssistantCopy';
import { Button, Sheet, SheetContent, SheetHeader, SheetTitle } from '~/ui';

type ChooserSheetProps = { copy: OnlineAssistantCopy['chat']['model']; onClose: () => void; children: ReactNode };

/**
 * The sheet's own dismissal and the button both end in onClose.
 */
export function ChooserSheet({ copy, onClose, children }: ChooserSheetProps) {
  return (
    <Sheet open onOpenChange={onClose}>
      <SheetContent snapPoints={[1]}>
        <SheetHeader style={styles.header}>
          <SheetTitle style={styles.title}>{copy.sheetTitle}</SheetTitle>
          <Button title={copy.close} variant="ghost" size="sm" onPress={onClose} />
        </SheetHeader>
        {children}
      </SheetContent>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  title: { flexShrink: 1, marginBottom: 0 },
});
