import { styled, textTheme } from '@reflorium/ui';
import type { TitleBarProps } from './TitleBar';
import { TrafficLights } from './TrafficLights';

const Title = styled.div<{ $focus: boolean }>`
  overflow: hidden;
  padding: 13px 100px 0;
  ${textTheme.default.bold}
  text-align: center;
  text-overflow: ellipsis;
  white-space: nowrap;
  opacity: ${({ $focus }) => ($focus ? 1 : 0.5)};
`;

export function TitleBarMac({ focus, title, onClose }: TitleBarProps) {
  return (
    <>
      <TrafficLights focus={focus} onClose={onClose} />
      <Title $focus={focus}>{title}</Title>
    </>
  );
}
