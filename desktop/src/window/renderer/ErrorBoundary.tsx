import { Component, type ReactNode } from 'react';
import { logToBugsnag } from '../../bugsnag/common/logToBugsnag';

/** Reports what its content fails with while it draws, and shows nothing in its place. */
export class ErrorBoundary extends Component<{ children: ReactNode }, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError = () => ({ failed: true });

  override componentDidCatch(error: unknown) {
    logToBugsnag(error);
  }

  override render() {
    return this.state.failed ? null : this.props.children;
  }
}
