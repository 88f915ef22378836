/** What precedes a secret: its name, then "=" in an address or ":" in a record, escaped or not. */
const secret =
  /((?:api_?key|plack_session|desktop_token|[?&]token)(?:=|%3D|\\*["']?:\s*\\*["']?))[^\s"'\\&,;)}\]]+/gi;

/** A text without the account keys and session tokens that it may carry. For everything that leaves for a log or report. */
export const hideSecrets = (text: string) => text.replace(secret, '$1HIDDEN');
