import { call, put, type SagaGenerator } from 'typed-redux-saga';
import {
  type addNotificationAction,
  removeNotificationsByTypeAction,
} from '../../notifications/common/actions';
import type { NotificationType } from '../../notifications/common/state';
import { setLoading } from '../../window/main/setLoading';

type Notice = ReturnType<typeof addNotificationAction>;

interface ToldWork {
  /** All that may be told at its end. What an earlier run has told goes when it begins. */
  outcomes: NotificationType[];
  work: () => SagaGenerator<Notice>;
  /** What is told, and logged, when the work fails. */
  explain: (error: unknown) => Notice;
}

/** Does what the main window waits for, and tells there how it has ended. */
export function* tellOutcome({ outcomes, work, explain }: ToldWork): SagaGenerator<void> {
  yield* put(removeNotificationsByTypeAction(outcomes));
  yield* setLoading('MAIN', true);
  try {
    yield* put(yield* call(work));
  } catch (error) {
    yield* put(explain(error));
  }
  yield* setLoading('MAIN', false);
}
