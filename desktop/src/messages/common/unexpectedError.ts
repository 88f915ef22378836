import type { ModalProps } from '../../window/common/state';

/** What the user is told of a failure that nobody has foreseen. */
export const unexpectedError: ModalProps = {
  type: 'TEXT_ERROR',
  messageKey: 'unexpected_error',
  showLogFileButton: true,
};
