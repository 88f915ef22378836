/** The outcome of an operation whose failure is ordinary. Told apart by `type` alone. */
export type Result<Value, Failure = unknown> =
  { type: 'ok'; value: Value } | { type: 'error'; error: Failure };

export const ok = <Value>(value: Value): { type: 'ok'; value: Value } => ({ type: 'ok', value });
export const fail = <Failure>(error: Failure): { type: 'error'; error: Failure } => ({
  type: 'error',
  error,
});
