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
  getPartText,
  readTypedThrough,
  typeDatePart,
} from './dateTyping';
import { useGlobal } from './editorContext';
import type { SetFieldValue } from './formValues';
import { getTextWidth } from './getTextWidth';
import { HelpIcon } from './HelpIcon';
import { FieldWithMenu, StyledDate, StyledInput } from './MetaEdit.styles';
import { MetaFieldMenu } from './MetaFieldMenu';
import { ownName } from './ownName';

const fallbackFieldWidths = { day: 22, month: 26, year: 38 };

interface MetaDateProps {
  id: string;
  name: EditorFieldName;
  label: string;
  value: FormDate | '' | undefined;
  defaultComb: DateLayoutName | undefined;
  help: string | undefined;
  highlighted: boolean;
  disabled: boolean;
  setFieldValue: SetFieldValue;
  /** With the field that has the focus, or nothing. */
  onFocusChange: (focused: boolean) => void;
}

/** A date in small inputs for its parts, or in one for whatever somebody wants to write. */
export function MetaDate(props: MetaDateProps) {
  const { id, name, value: given, defaultComb, help, disabled, setFieldValue, onFocusChange } = props;
  const { app, lang, schema } = useGlobal();
  const value = given || {};
  const layouts = useMemo(() => schema.getDateFormat(lang), [schema, lang]);
  const [combination, setCombination] = useState(() => getInitialCombination(given, defaultComb));
  const [errors, setErrors] = useState<DateErrors>({});
  const [focused, setFocused] = useState(false);
  const boxRef = useRef<HTMLDivElement>(null);
  /** A layout that comes by typing leaves the focus where it is. */
  const keepsFocus = useRef(true);
  /** What has been typed since the first input was empty, signs that no input takes included. */
  const typedThrough = useRef('');
  const { fields } = layouts[combination];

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
      if (isFirst && input.value === sign) typedThrough.current = sign;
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
  const leave = (part: DateInputType, { relatedTarget }: FocusEvent) => {
    setFocused(false);
    onFocusChange(false);
    if (part === 'yearOrFreestyle') return;
    if (boxRef.current?.contains(relatedTarget)) return setErrors(findDateErrors(value, part));
    const settled = settleDate(readTypedThrough(typedThrough.current.replace(/\t$/, ''), true) ?? value);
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

  const texts = Object.values(errors);
  const textSize = app === 'citvexa' ? 14 : 13;
  return (
    <FieldWithMenu
      $highlighted={focused || props.highlighted}
      $invalid={texts.length > 0}
      $disabled={disabled}
      title={texts.join(', ') || undefined}
    >
      <StyledDate
        ref={boxRef}
        role="group"
        aria-label={props.label}
        data-date={name}
        $padding={app === 'citvexa' ? 0 : 2}
        onClick={handleBoxClick}
      >
        {fields.map(({ type: part, label }, place) => {
          if (part === 'sep') return <span key={`sep${place}`}>{label}</span>;
          const isWhole = part === 'yearOrFreestyle';
          const text = getPartText({ value, combination }, part);
          const width = isWhole ? undefined : getTextWidth(text || label, textSize);
          return (
            <StyledInput
              // The input that is typed into becomes that of the year, and keeps the caret.
              key={isWhole ? 'year' : part}
              id={place === 0 ? id : undefined}
              {...ownName(part)}
              dir={isWhole ? 'auto' : undefined}
              aria-label={isWhole ? undefined : part}
              aria-invalid={!isWhole && part in errors}
              disabled={disabled}
              placeholder={label}
              size={isWhole ? undefined : label.length}
              style={isWhole ? undefined : { width: getInputWidth(part, width) }}
              value={text}
              onChange={({ currentTarget, nativeEvent }) =>
                type(part, currentTarget, (nativeEvent as InputEvent).data)
              }
              onKeyDown={(event) => walk(part, event)}
              onFocus={() => {
                keepsFocus.current = false;
                setFocused(true);
                onFocusChange(true);
              }}
              onBlur={(event) => leave(part, event)}
            />
          );
        })}
      </StyledDate>
      <HelpIcon shown={focused} help={help} />
      {!disabled && (
        <MetaFieldMenu
          iconName="menu-alt"
          options={layouts}
          selected={combination}
          handleChange={chooseLayout}
        />
      )}
    </FieldWithMenu>
  );
}

/** With room for the padding and the caret. */
function getInputWidth(part: keyof typeof fallbackFieldWidths, width = 0): number {
  return (width > 2 ? width : fallbackFieldWidths[part]) + 6;
}
