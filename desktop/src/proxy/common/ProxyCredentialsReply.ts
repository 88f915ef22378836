export interface ProxyCredentials {
  username: string;
  password: string;
}

/** What the user answered to a proxy's question. */
export interface ProxyCredentialsReply {
  /** The user pressed Cancel. */
  cancelled: boolean;
  /** Present only when the user submitted them. */
  credentials?: ProxyCredentials;
}
