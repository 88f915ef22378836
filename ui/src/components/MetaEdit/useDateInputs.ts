import { type DateLayoutName, type EditorFieldName, type FormDate, settleDate } from '@reflorium/shared';
import {
  type FocusEvent,
  type KeyboardEvent,
  type MouseEvent,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import {
  changeLayout,
  type DateErrors,
  type DateInputType,
  findAllErrors,
  findDateErrors,
  getFirstTarget,
  getInitialCombination,
  readTypedThrough,
  typeDatePart,
} from './dateTyping';
import { useGlobal } from './editorContext';
import type { SetFieldValue } from './formValues';

export interface DateInputsProps {
  name: EditorFieldName;
  value: FormDate | '' | undefined;
  defaultComb: DateLayoutName | undefined;
  disabled: boolean;
  setFieldValue: SetFieldValue;
  /** With the field that has the focus, or nothing. */
  onFocusChange: (focused: boolean) => void;
}

/** What keys and clicks do in the inputs of a date, and how these stand. */
export function useDateInputs(props: DateInputsProps) {
  const { name, value: given, defaultComb, disabled, setFieldValue, onFocusChange } = props;
  const value = given || {};
  const { lang, schema } = useGlobal();
  const layouts = useMemo(() => schema.getDateFormat(lang), [schema, lang]);
  const [combination, setCombination] = useState(() => getInitialCombination(given, defaultComb));
  const [errors, setErrors] = useState<DateErrors>({});
  const [focused, setFocused] = useState(false);
  const boxRef = useRef<HTMLDivElement>(null);
  /** A layout that comes by typing leaves the focus where it is. */
  const keepsFocus = useRef(true);
  /** What has been typed since the first input was empty, signs that no input takes included. */
  const typedThrough = useRef('');
  /** A sign was typed behind the first number, whatever has been corrected since. */
  const isFirstEnded = useRef(false);

  const getInputs = () => [...(boxRef.current?.querySelectorAll('input') ?? [])];
  const enter = (input: HTMLInputElement | undefined) => {
    input?.focus();
    input?.select();
  };
  const enterFirst = () => {
    const inputs = getInputs();
    enter(inputs[getFirstTarget(inputs.map((input) => input.value))]);
  };
  useEffect(() => {
    if (!keepsFocus.current) enterFirst();
  }, [combination]);

  /** Takes in a date that is typed otherwise than the inputs stand, and goes on where something is missing. */
  const takeTypedThrough = (): boolean => {
    const date = readTypedThrough(typedThrough.current);
    if (!date) return false;
    setFieldValue(name, date);
    if (date.freestyle) {
      // This input is there in every layout.
      getInputs()
        .find((input) => input.name === 'year')
        ?.focus();
      keepsFocus.current = true;
      setCombination('freestyle');
    } else enter(getInputs().find((input) => input.name !== 'year'));
    setErrors({});
    return true;
  };
  const type = (part: DateInputType, input: HTMLInputElement, sign: string | null) => {
    if (part !== 'yearOrFreestyle') {
      const isFirst = part !== 'year' && input === getInputs()[0];
      if (isFirst && input.value === sign) {
        typedThrough.current = sign;
        isFirstEnded.current = false;
      }
      // Who deletes or pastes doesn't type on.
      else if (sign === null) typedThrough.current = '';
      else if (typedThrough.current) typedThrough.current += sign;
      if (takeTypedThrough()) return;
    }
    const typed = typeDatePart({ value, combination }, part, input.value);
    if (!typed) return;
    setFieldValue(name, typed.value);
    if (typed.combination !== combination) {
      keepsFocus.current = true;
      setCombination(typed.combination);
    } else if (part !== 'yearOrFreestyle' && input.value.length === 2) {
      const inputs = getInputs();
      enter(inputs[inputs.indexOf(input) + 1]);
    }
  };
  const walk = (part: DateInputType, event: KeyboardEvent<HTMLInputElement>) => {
    const { key, shiftKey, currentTarget: input } = event;
    if (event.ctrlKey || event.metaKey || event.altKey) return;
    const isSeparator = part !== 'yearOrFreestyle' && /^[/. -]$/.test(key);
    if (isSeparator && /^\d\d?$/.test(typedThrough.current)) isFirstEnded.current = true;
    if (typedThrough.current && (isSeparator || key === 'Tab')) {
      typedThrough.current += isSeparator ? key : '\t';
    }
    if (isSeparator) {
      event.preventDefault();
      if (takeTypedThrough() || input.value === '') return;
    }
    // Who types "5/2020" is done with the month.
    const step = isSeparator ? 1 : shiftKey ? undefined : { ArrowLeft: -1, ArrowRight: 1 }[key];
    const { selectionStart, selectionEnd } = input;
    if (!step || selectionStart !== selectionEnd) return;
    if (selectionStart !== (step < 0 ? 0 : input.value.length)) return;
    const inputs = getInputs();
    const next = inputs[inputs.indexOf(input) + step];
    if (!next) return;
    event.preventDefault();
    if (!isSeparator) typedThrough.current = '';
    enter(next);
  };
  const reach = () => {
    keepsFocus.current = false;
    setFocused(true);
    onFocusChange(true);
  };
  const leave = (part: DateInputType, { relatedTarget }: FocusEvent) => {
    setFocused(false);
    onFocusChange(false);
    if (part === 'yearOrFreestyle') return;
    if (boxRef.current?.contains(relatedTarget)) return setErrors(findDateErrors(value, part));
    const typed = typedThrough.current.replace(/\t$/, '');
    const found = settleDate(readTypedThrough(typed, true) ?? value, !isFirstEnded.current);
    const settled =
      isFirstEnded.current && found === value && !value.isInOrder ? { ...value, isInOrder: true } : found;
    typedThrough.current = '';
    if (settled !== value) setFieldValue(name, settled);
    setErrors(findAllErrors(settled));
  };
  const chooseLayout = (next: DateLayoutName) => {
    setFieldValue(name, changeLayout(value, next, layouts[next]));
    setErrors({});
    setCombination(next);
  };
  const handleBoxClick = ({ target }: MouseEvent) => {
    typedThrough.current = '';
    if (target instanceof HTMLInputElement) target.select();
    else if (!disabled) enterFirst();
  };

  return {
    boxRef,
    value,
    layouts,
    combination,
    errors,
    focused,
    type,
    walk,
    reach,
    leave,
    chooseLayout,
    handleBoxClick,
  };
}
