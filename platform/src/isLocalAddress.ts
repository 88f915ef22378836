/** Whether an origin, or the host that a request names, is this computer: no name that a website has pointed here. */
export const isLocalAddress = (address: string): boolean =>
  /^(?:https?:\/\/)?(?:127\.0\.0\.1|localhost)(?::\d+)?$/.test(address);
