/** What precedes a secret: its name, then "=" in an address or ":" in a record, escaped or not. */
const secret =
  /((?:api_?key|plack_session|desktop_token|access_token|[?&]token)(?:=|%3D|\\*["']?:\s*\\*["']?))[^\s"'\\&,;)}\]]+/gi;

/** The header that carries a token. */
const bearer = /(\bBearer\s+)[\w.~+/=-]+/gi;

const known = new Set<string>();

/** From now on this text itself is hidden too, wherever it stands. */
export function keepSecret(text: string): void {
  if (text) known.add(text);
}

/** A text without the account keys and session tokens that it may carry. For everything that leaves for a log or report. */
export function hideSecrets(text: string): string {
  let hidden = text;
  for (const one of known) hidden = hidden.replaceAll(one, 'HIDDEN');
  return hidden.replace(secret, '$1HIDDEN').replace(bearer, '$1HIDDEN');
}
