import {
  createContext,
  type MouseEvent,
  type MouseEventHandler,
  type ReactNode,
  useContext,
  useState,
} from 'react';
import { css, styled } from '../../styleKit';
import { Icon, type IconName } from '../Icon/Icon';
import { menuTheme } from './Menu.theme';

/** Whether an item of the menu around has an icon: then all of them keep room for one. */
export const hasIconContext = createContext(false);

export interface MenuItemProps {
  label?: ReactNode;
  iconLeft?: IconName | undefined;
  shortcut?: string;
  disabled?: boolean;
  /** A menu that opens beside the item while the pointer rests on it. */
  children?: ReactNode;
  className?: string;
  onClick?: MouseEventHandler;
  onMouseDown?: MouseEventHandler;
  onMouseUp?: MouseEventHandler;
}

const disabledLook = css`
  color: ${menuTheme.colorDisabled};
  pointer-events: none;
`;

const Item = styled.li<{ $disabled: boolean }>`
  position: relative;
  display: flex;
  align-items: center;
  box-sizing: border-box;
  padding: 13px 24px;
  font-size: 14px;
  line-height: 24px;
  color: inherit;
  cursor: ${menuTheme.cursor};
  user-select: none;
  outline: none;
  &:hover,
  &:focus-visible {
    background-color: ${menuTheme.backgroundColorHover};
  }
  ${(props) => props.$disabled && disabledLook(props)}
`;

const ItemIcon = styled(Icon)`
  flex-shrink: 0;
  fill: currentColor;
`;

const LeftColumn = styled.div`
  display: flex;
  flex-shrink: 0;
  width: 24px;
`;

const Label = styled.div`
  flex: 1;
  min-width: 0;
  overflow: hidden;
  text-overflow: ellipsis;
`;

const RightColumn = styled.div`
  display: flex;
  align-items: center;
  margin-left: 20px;
`;

const Shortcut = styled.span`
  color: ${menuTheme.colorShortcut};
`;

const Submenu = styled.div`
  position: absolute;
  z-index: 3;
  top: 0;
  left: 100%;
  white-space: nowrap;
`;

export function MenuItem(props: MenuItemProps) {
  const { label, iconLeft, shortcut, disabled = false, children, onClick, ...others } = props;
  const hasIcon = useContext(hasIconContext);
  const [submenuOpen, setSubmenuOpen] = useState(false);
  const hasSubmenu = children !== undefined;
  const handleClick = (event: MouseEvent) => {
    event.stopPropagation();
    onClick?.(event);
  };
  return (
    <Item
      {...others}
      role="menuitem"
      aria-disabled={disabled}
      tabIndex={-1}
      onClick={handleClick}
      onMouseEnter={() => setSubmenuOpen(true)}
      onMouseLeave={() => setSubmenuOpen(false)}
      $disabled={disabled}
    >
      {hasIcon && <LeftColumn>{iconLeft && <ItemIcon name={iconLeft} size={16} />}</LeftColumn>}
      <Label>{label}</Label>
      {(shortcut || hasSubmenu) && (
        <RightColumn>
          <Shortcut>{shortcut}</Shortcut>
          {hasSubmenu && <ItemIcon name="angle-right" size={16} />}
        </RightColumn>
      )}
      {submenuOpen && hasSubmenu && <Submenu>{children}</Submenu>}
    </Item>
  );
}
