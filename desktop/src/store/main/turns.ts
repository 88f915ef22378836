import { call, type SagaGenerator } from 'typed-redux-saga';

/** Does a piece of work when all work that was asked for before has ended. */
export type TakeTurn = <Result>(work: () => SagaGenerator<Result>) => SagaGenerator<Result>;

export function createTurns(): TakeTurn {
  let last = Promise.resolve();
  return function* takeTurn(work) {
    const before = last;
    let end = () => {};
    const ended = new Promise<void>((resolve) => {
      end = resolve;
    });
    // Whoever gives up while waiting must not let the next one in early.
    last = before.then(() => ended);
    try {
      yield* call(() => before);
      return yield* work();
    } finally {
      end();
    }
  };
}
