import type { ReactNode } from 'react';
import { styled, useTheme } from '../../../styleKit';
import { textTheme } from '../../Text/Text.theme';
import { keyCap } from '../../utils/keyCap';
import { Markup } from '../../utils/Markup';
import { LoadingRows } from './LoadingRows';
import { statusMessageTheme } from './StatusMessage.theme';

/** Fills the place of a list with content of its own; one line of text stands in the vertical middle. */
export const MessageWrapper = styled('div', { shouldForwardProp: (name) => name !== 'height' })<{
  height: number;
}>`
  width: 100%;
  height: ${({ height }) => height}px;
  line-height: ${({ height }) => height}px;
  text-align: center;
  color: ${statusMessageTheme.color};
`;

const Column = styled.div`
  display: flex;
  flex-direction: column;
  align-items: center;
  justify-content: center;
  height: 100%;
`;

const Message = styled(Markup)`
  margin-top: 16px;
  color: ${statusMessageTheme.color};
  ${textTheme.default.normal}
  line-height: 23px;
  span {
    ${keyCap}
    margin: 0 5px;
  }
`;

export type StatusMessageProps = { height: number } & (
  | { messageType: 'loading' }
  /** The message is markup; a span in it is drawn as a key cap. */
  | { messageType: 'empty' | 'idle'; message?: string | undefined }
  | { messageType: 'error'; message?: ReactNode }
);

function StatusContent(props: StatusMessageProps) {
  const theme = useTheme();
  switch (props.messageType) {
    case 'loading':
      return <LoadingRows />;
    case 'error':
      return props.message;
    case 'empty':
    case 'idle':
      return (
        <Column>
          {statusMessageTheme[props.messageType === 'empty' ? 'emptySvg' : 'idleSvg']({ theme })}
          <Message text={props.message ?? ''} />
        </Column>
      );
  }
}

/** What a list shows while it has nothing to show. */
export function StatusMessage(props: StatusMessageProps) {
  return (
    <MessageWrapper height={props.height}>
      <StatusContent {...props} />
    </MessageWrapper>
  );
}
