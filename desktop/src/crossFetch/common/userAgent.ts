import type { PlatformId } from '../../app/common/platform';

/** How every request of the program names itself: "browser" for the back end, "renderer" for the pages. */
export const composeUserAgent = (version: string, platform: PlatformId, process: 'browser' | 'renderer') =>
  `rf-desktop/${version} (${platform}, ${process})`;
