import type { ReactNode } from 'react';
import { styled, useTheme } from '../../../styleKit';
import { textTheme } from '../../Text/Text.theme';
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
    display: inline-flex;
    align-items: center;
    justify-content: center;
    box-sizing: border-box;
    height: 16px;
    margin: 0 5px;
    padding: 0 6.5px;
    border: 1px solid ${statusMessageTheme.hintBorderColor};
    border-radius: 4px;
    color: ${statusMessageTheme.hintColor};
    font-size: 12px;
    font-weight: bold;
    line-height: 12px;
    text-transform: uppercase;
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
