import {
  cloneElement,
  type MouseEvent,
  type ReactElement,
  type ReactNode,
  type Ref,
  useEffect,
  useImperativeHandle,
  useRef,
  useState,
} from 'react';
import { useTheme } from '../../styleKit';
import { appOf } from '../../theme/theme';
import { itemsOf } from '../Menu/menuKeys';
import { Portal } from '../utils/Portal';
import {
  type Alignment,
  CONTENT_OFFSET,
  type Direction,
  useScrollPosition,
} from '../utils/useScrollPosition';
import { Anchor, Content, Frame, Overlay } from './Dropdown.styles';

/** The web app's guided tour puts this class on its steps; clicks on them leave a dropdown open. */
const TOUR_CLASS = 'webapp-tour';

export interface DropdownHandle {
  setOpen: (open: boolean) => void;
  toggleOpen: () => void;
}

export interface DropdownProps {
  /** The trigger, whose click opens and closes the content, and the content. */
  children: readonly [trigger: ReactElement<{ onClick?: (event: MouseEvent) => void }>, content: ReactNode];
  alignment?: Alignment;
  /** Without it the content opens downwards where it fits there. */
  direction?: Direction;
  /** Keeps the content open while the user clicks in it. */
  allowInsideClick?: boolean;
  /** Draws the content in place instead of at the end of the page. */
  disablePortal?: boolean;
  /** Keeps the content at its trigger in narrow windows too. */
  disableMobileBehavior?: boolean;
  onToggle?: (open: boolean) => void;
  contentClassName?: string;
  ref?: Ref<DropdownHandle>;
}

type KeyPress = Pick<KeyboardEvent, 'key' | 'target' | 'preventDefault' | 'stopPropagation'>;

const isTourStep = (element: Element) =>
  [element, element instanceof HTMLElement ? element.offsetParent : null].some((step) =>
    step?.classList.contains(TOUR_CLASS),
  );

/** Closed content stays in the page, hidden, so that it keeps its state. */
export function Dropdown(props: DropdownProps) {
  const { children, alignment, direction, allowInsideClick, disablePortal, onToggle, ref } = props;
  const { disableMobileBehavior: staysBeside = false } = props;
  const [trigger, content] = children;
  const theme = useTheme();
  const anchorRef = useRef<HTMLDivElement>(null);
  const contentRef = useRef<HTMLDivElement>(null);
  const [open, showOpen] = useState(false);
  const openNow = useRef(open);
  const focusMenu = useRef(false);
  const { top, bottom = 0, left } = useScrollPosition(anchorRef, contentRef, alignment, direction);

  const setOpen = (next: boolean) => {
    if (next === openNow.current) return;
    openNow.current = next;
    // Hidden content can't keep the focus.
    if (!next && contentRef.current?.contains(document.activeElement)) {
      anchorRef.current?.querySelector('button')?.focus();
    }
    showOpen(next);
    onToggle?.(next);
  };
  const toggleOpen = (event?: MouseEvent) => {
    event?.stopPropagation();
    setOpen(!openNow.current);
    // A click without a press comes from the keyboard, which goes on in the menu.
    focusMenu.current = event?.detail === 0;
  };
  const enterMenu = () => {
    if (contentRef.current) itemsOf(contentRef.current)[0]?.focus();
  };
  useEffect(() => {
    if (open && focusMenu.current) enterMenu();
  }, [open]);
  const closeOnKey = (event: KeyPress) => {
    // Tab goes on from the trigger, to which the focus returns first.
    const leavesMenu = event.key === 'Tab' && (event.target as Element).role === 'menuitem';
    if (!openNow.current || (event.key !== 'Escape' && !leavesMenu)) return;
    event.stopPropagation();
    setOpen(false);
  };
  const handleTriggerKey = (event: KeyPress) => {
    if (event.key !== 'ArrowDown' || !openNow.current) return closeOnKey(event);
    event.preventDefault();
    enterMenu();
  };
  const keyHandler = useRef(handleTriggerKey);
  keyHandler.current = handleTriggerKey;
  // Not through React, whose events come after those of a modal around the trigger: Esc would close that too.
  useEffect(() => {
    const anchor = anchorRef.current;
    const listener = (event: KeyboardEvent) => keyHandler.current(event);
    anchor?.addEventListener('keydown', listener);
    return () => anchor?.removeEventListener('keydown', listener);
  }, []);
  const handle = { setOpen, toggleOpen: () => toggleOpen() };
  useImperativeHandle(ref, () => handle);

  const handleDocumentClick = ({ target }: Event) => {
    if (!openNow.current || !(target instanceof Element) || anchorRef.current?.contains(target)) return;
    if (allowInsideClick && contentRef.current?.contains(target)) return;
    if (appOf(theme) === 'webapp' && isTourStep(target)) return;
    // What was clicked comes first. It may also stop the click, which is why this listens on its way down.
    setTimeout(() => setOpen(false));
  };
  const clickHandler = useRef(handleDocumentClick);
  clickHandler.current = handleDocumentClick;
  useEffect(() => {
    const listener = (event: Event) => clickHandler.current(event);
    document.addEventListener('click', listener, true);
    return () => document.removeEventListener('click', listener, true);
  }, []);

  const classes = ['rf-ui-dropdown-content', props.contentClassName].filter(Boolean).join(' ');
  const floating = (
    <>
      {open && !staysBeside && <Overlay onClick={toggleOpen} />}
      <Content
        ref={contentRef}
        className={classes}
        onKeyDown={closeOnKey}
        style={top === undefined ? { left, bottom: bottom + CONTENT_OFFSET } : { left, top }}
        $open={open}
        $staysBeside={staysBeside}
      >
        {appOf(theme) === 'webapp' ? content : <Frame>{content}</Frame>}
      </Content>
    </>
  );
  return (
    <>
      <Anchor ref={anchorRef}>{cloneElement(trigger, { onClick: toggleOpen })}</Anchor>
      {disablePortal ? floating : <Portal>{floating}</Portal>}
    </>
  );
}
