import styled from '@emotion/styled';
import { Button } from '@reflorium/ui';
import type { ReactNode } from 'react';
import { useAppDispatch, useAppSelector } from '../../store/renderer/store';
import { closeWindowAction } from '../common/actions';
import { isWindowFocused } from '../common/selectors';
import { getWidthWithShadow, SHADOW_SIZE } from '../common/sizes';
import type { WindowType } from '../common/state';

const Margins = styled.div<{ contentWidth: number }>`
  width: ${({ contentWidth }) => getWidthWithShadow(contentWidth)}px;
  padding: ${SHADOW_SIZE.top}px ${SHADOW_SIZE.right}px ${SHADOW_SIZE.bottom}px ${SHADOW_SIZE.left}px;
`;

const Card = styled.div<{ focus: boolean }>`
  background: white;
  border-radius: 8px;
  filter: drop-shadow(0 4px 7px rgb(0 0 0 / ${({ focus }) => (focus ? 40 : 20)}%));
`;

interface CardProps {
  windowType: WindowType;
  width: number;
  children: ReactNode;
}

/** All that shows of a window: its content on a card that throws a shadow. */
export function WindowCard({ windowType, width, children }: CardProps) {
  const focus = useAppSelector((state) => isWindowFocused(state, windowType));
  return (
    <Margins contentWidth={width}>
      <Card focus={focus}>{children}</Card>
    </Margins>
  );
}

const Line = styled.div`
  display: flex;
  align-items: center;
  justify-content: space-between;
  padding: 20px;
`;

/** A window's card with a text and a way to close it. */
export function PlainCard({ windowType, width, children }: CardProps) {
  const dispatch = useAppDispatch();
  return (
    <WindowCard windowType={windowType} width={width}>
      <Line>
        <span>{children}</span>
        <Button onClick={() => dispatch(closeWindowAction(windowType))}>Close</Button>
      </Line>
    </WindowCard>
  );
}
