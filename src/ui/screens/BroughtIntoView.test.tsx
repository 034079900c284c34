/*
 * Checks that a FlatList still gets its layout events when ScrollPage, which has an onLayout of
 * its own, does the scrolling.
 */
import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { FlatList, Text } from 'react-native';
import { asScrollPage } from './BroughtIntoView';

test('a list shows what fits on the screen and below it, before anybody scrolls', async () => {
  await render(
    <FlatList
      testID="list"
      data={Array.from({ length: 12 }, (_, number) => `Report ${number}`)}
      keyExtractor={(name) => name}
      renderItem={({ item }) => <Text>{item}</Text>}
      initialNumToRender={6}
      renderScrollComponent={asScrollPage}
    />,
  );
  const list = screen.getByTestId('list');
  await fireEvent(list, 'layout', { nativeEvent: { layout: { x: 0, y: 0, width: 360, height: 640 } } });
  // The content ends at 600 of 640, so the list has reason to add the entries after the first six.
  await fireEvent(list, 'contentSizeChange', 360, 600);
  await waitFor(() => expect(screen.getByText('Report 11')).toBeTruthy());
});
