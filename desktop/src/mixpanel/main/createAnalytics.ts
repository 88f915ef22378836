import { pushTo } from '../../bridge/main/bridge';
import type { WindowManager } from '../../window/main/windowManager';
import type { TrackEventKey } from '../common/trackEvents';

/** Usage events of the back end. The main window's page alone talks to the analytics service. */
export function createAnalytics(getWindowManager: () => Pick<WindowManager, 'getWindowWebContents'>) {
  const getPage = () => getWindowManager().getWindowWebContents('MAIN');
  return {
    trackEvent: (eventKey: TrackEventKey, properties?: Record<string, unknown>) =>
      pushTo(getPage(), 'mixpanelTrackToRenderer', eventKey, properties),
    identifyUser: (userId: string) => pushTo(getPage(), 'mixpanelIdentifyToRenderer', userId),
    /** From now on events belong to nobody, until the next user is identified. */
    resetAnalytics: () => pushTo(getPage(), 'mixpanelResetToRenderer'),
  };
}

export type Analytics = ReturnType<typeof createAnalytics>;
