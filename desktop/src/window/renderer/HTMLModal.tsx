import { Loader, styled } from '@reflorium/ui';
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

const BusyBody = styled(Body)`
  display: flex;
  align-items: center;
  gap: 10px;
  > * {
    margin: 0;
  }
`;

type FrameProps = 'title' | 'notice' | 'labelCancel' | 'labelSubmit' | 'onCancel' | 'onSubmit';

export interface HTMLModalProps extends Pick<BaseModalProps, FrameProps> {
  /** A phrase with its placeholders still in it. */
  body: string;
  /** For the placeholders. They show as they are, whatever they hold. */
  values?: PhraseParameters | undefined;
  /** Puts a warning on the program's sign. */
  warning?: boolean | undefined;
  /** What the text tells of goes on. */
  busy?: boolean | undefined;
}

/** A modal that tells something, with links and numbered steps if need be. */
export function HTMLModal({ body, values, warning, busy, ...modal }: HTMLModalProps) {
  const blocks = parseBody(body, values);
  return (
    <BaseModal {...modal} leftContentType={warning ? 'warning' : 'info'}>
      {busy ? (
        <BusyBody>
          {blocks}
          <Loader size="smallest" />
        </BusyBody>
      ) : (
        <Body>{blocks}</Body>
      )}
    </BaseModal>
  );
}
