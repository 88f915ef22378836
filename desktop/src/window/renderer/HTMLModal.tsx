import { styled } from '@reflorium/ui';
import type { PhraseParameters } from '../../phrases/common/phrase';
import { BaseModal, type BaseModalProps } from './BaseModal';
import { parseBody } from './parseBody';

/** What a modal says and asks, row by row. */
export const Body = styled.div`
  width: 100%;
  text-align: left;
  > * {
    margin: 0 0 10px;
  }
  > ol {
    padding-left: 15px;
  }
`;

type ButtonProps = 'labelCancel' | 'labelSubmit' | 'onCancel' | 'onSubmit';

export interface HTMLModalProps extends Pick<BaseModalProps, 'title' | ButtonProps> {
  /** A phrase with its placeholders still in it. */
  body: string;
  /** For the placeholders. They show as they are, whatever they hold. */
  values?: PhraseParameters;
  /** Puts a warning on the program's sign. */
  warning?: boolean;
}

/** A modal that tells something, with links and numbered steps if need be. */
export function HTMLModal({ body, values, warning, ...modal }: HTMLModalProps) {
  return (
    <BaseModal {...modal} leftContentType={warning ? 'warning' : 'info'}>
      <Body>{parseBody(body, values)}</Body>
    </BaseModal>
  );
}
