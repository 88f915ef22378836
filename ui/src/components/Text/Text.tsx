import type { ComponentProps } from 'react';
import { styled } from '../../styleKit';
import { type TextSize, textTheme } from './Text.theme';

interface TextProps extends ComponentProps<'div'> {
  size?: TextSize;
  bold?: boolean;
}

const Block = styled.div<{ $size: TextSize; $bold: boolean }>`
  ${(props) => textTheme[props.$size][props.$bold ? 'bold' : 'normal'](props)}
`;

export function Text({ size = 'default', bold = false, ...rest }: TextProps) {
  return <Block {...rest} $size={size} $bold={bold} />;
}
