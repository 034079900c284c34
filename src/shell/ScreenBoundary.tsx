// Catches errors of a screen that can't be drawn, so that its header, the tabs and the way back stay.
import type { NavigationProp, ParamListBase } from '@react-navigation/native';
import { Component, createContext, type ReactElement } from 'react';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { SHELL_COPY } from '~/i18n/shellCopy';
import { Button, EmptyState, ErrorState, ShellScreen } from '~/ui';

/** Called when a screen could not be drawn. */
export const ScreenFailed = createContext<() => void>(() => {});

type Props = { children: ReactElement; route: { name: string }; navigation: NavigationProp<ParamListBase> };

/** For the `screenLayout` of every navigator. */
export const inScreenBoundary = ({ children, route, navigation }: Props) => (
  <ScreenBoundary route={route} navigation={navigation}>
    {children}
  </ScreenBoundary>
);

class ScreenBoundary extends Component<Props, { hasFailed: boolean }> {
  static override contextType = ScreenFailed;
  override state = { hasFailed: false };

  static getDerivedStateFromError = () => ({ hasFailed: true });

  override componentDidCatch(error: unknown) {
    noteFailure('a screen could not be drawn', error);
    (this.context as () => void)();
  }

  override render() {
    const { children, route, navigation } = this.props;
    if (!this.state.hasFailed) return children;
    const { back, failed } = SHELL_COPY;
    const { title, message, retry } = failed;
    const tryAgain = () => this.setState({ hasFailed: false });
    // Must still look like a calculator.
    if (route.name === 'Calculator') return <ErrorState title="Error" retryLabel="C" onRetry={tryAgain} />;
    return (
      <ShellScreen edges={['top', 'bottom', 'left', 'right']} contentStyle={{ justifyContent: 'center' }}>
        <EmptyState
          tone="destructive"
          icon="alert-circle-outline"
          title={title}
          message={message}
          actionLabel={retry}
          onAction={tryAgain}
          secondaryAction={
            navigation.canGoBack() && <Button title={back} variant="ghost" onPress={navigation.goBack} />
          }
        />
      </ShellScreen>
    );
  }
}
