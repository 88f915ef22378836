import { call, put, type SagaGenerator } from 'typed-redux-saga';
import { setLoading } from '../../store/main/runWorkflows';
import { type addNotificationAction, removeNotificationsByTypeAction } from '../common/actions';
import type { NotificationType } from '../common/state';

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
