import { DocProcessorError } from '../../errors/common/namedErrors';
import type { ModalProps } from '../../window/common/state';

/** What the user is told when Word has not taken what was ready for it. */
export const notFetched = (error: unknown): ModalProps =>
  error instanceof DocProcessorError
    ? { type: 'TIMEOUT_ERROR' }
    : { type: 'TEXT_ERROR', messageKey: 'word_not_running_error' };
