/** Why a step of a lookup has no answer, in the words that its caller gets. Some callers get a value beside it. */
export class Failure extends Error {
  constructor(
    message: string,
    readonly value: unknown = null,
  ) {
    super(message);
  }
}

/** Tells a caller what came of a step: the error last, and nothing where there is none. */
export type Answer<T> = (result: T | null, error: string | null) => void;

/** Waits for a step that answers a callback. */
export const answerOf = <T>(step: (done: Answer<T>) => void): Promise<T> =>
  new Promise((resolve, reject) =>
    step((result, error) => (error ? reject(new Failure(error, result)) : resolve(result as T))),
  );
