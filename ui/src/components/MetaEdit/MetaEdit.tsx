import {
  type FieldDiff,
  Fields,
  type ProductMode,
  type Pub,
  type PubtypeField,
  type PubtypeSchema,
} from '@reflorium/shared';
import { type Ref, useCallback, useEffect, useImperativeHandle, useMemo, useRef, useState } from 'react';
import { ElementNoDrag } from '../ElementNoDrag/ElementNoDrag';
import { FocusFieldProvider, GlobalProvider } from './editorContext';
import { getFirstSelection } from './fieldLayout';
import { type EditorLibrary, type FormValues, isBlank, readForm, type SetFieldValue } from './formValues';
import { Grid, type LabelPosition, StyledScroller } from './MetaEdit.styles';
import { MetaFieldsFactory } from './MetaFieldsFactory';
import type { FormTexts } from './TypeRow';

/** What the form's owner can ask of it. */
export interface MetaEditHandle {
  submitForm(): void;
  /** Whether something has been written or chosen that would be lost without the form. */
  isTouched(): boolean;
}

interface CommonProps extends FormTexts {
  app?: ProductMode;
  /** Language and region of the interface. */
  lang?: string;
  loc?: string;
  schema: PubtypeSchema;
  library: EditorLibrary;
  vexaUrl: string;
  sourceApp: string;
  disabled?: boolean;
  formRef?: Ref<MetaEditHandle>;
  labelPosition?: LabelPosition;
  /** Pixels; a longer form scrolls. Without it the form is as high as its fields. */
  maxHeight?: number;
  separator?: 'line';
  useJournalAbbr?: boolean;
}

/** A new reference comes back whole, a changed one as what has changed. */
export type MetaEditProps = CommonProps &
  (
    | { type: 'add'; initialValues?: undefined; submitForm: (pub: Pub) => void }
    | { type: 'edit'; initialValues: Pub; submitForm: (changes: FieldDiff) => void }
  );

const newReference: Pub = { pubtype: 'RF_ARTICLE' };

/** The form in which a reference is written or corrected. Another reference needs another form: give it a `key`. */
export function MetaEdit(props: MetaEditProps) {
  const { app = 'reflorium', lang = 'en', loc = 'us', schema, library, vexaUrl, sourceApp } = props;
  const { initialValues, disabled = false, maxHeight, type } = props;
  const global = useMemo(
    () => ({ app, lang, loc, schema, library, vexaUrl, sourceApp }),
    [app, lang, loc, schema, library, vexaUrl, sourceApp],
  );
  const [coder] = useState(() => new Fields(library));
  const [firstValues] = useState<FormValues>(() => coder.encode(initialValues ?? newReference));
  const [values, updatePubObj] = useState(firstValues);
  const setFieldValue = useCallback<SetFieldValue>(
    (name, value) => updatePubObj((present) => ({ ...present, [name]: value })),
    [],
  );
  const [selectedFields, setSelectedFields] = useState<readonly PubtypeField[]>(() => {
    const description = schema.getPubType(values.pubtype, values.kind, `${lang}-${loc}`, app);
    return getFirstSelection(description, values.language, app, lang);
  });
  const areaRef = useRef<HTMLDivElement>(null);

  const enterFirst = () =>
    areaRef.current?.querySelector<HTMLElement>('textarea, input[data-lpignore]')?.focus();

  useImperativeHandle(props.formRef, () => ({
    submitForm() {
      if (props.type === 'add' && isBlank(values)) return enterFirst();
      const pub = readForm(initialValues ?? {}, values, coder);
      if (props.type === 'add') props.submitForm(pub);
      else props.submitForm(coder.diff(props.initialValues, pub));
    },
    isTouched: () => values !== firstValues,
  }));
  // The type is there already, and so the user begins with the first text, unless a choice beside the form has made it anew.
  useEffect(() => {
    if (type === 'add' || document.activeElement === document.body) enterFirst();
  }, [type]);

  const fields = (
    <Grid ref={areaRef}>
      <MetaFieldsFactory
        {...props}
        labelPosition={props.labelPosition ?? 'left'}
        disabled={disabled}
        values={values}
        selectedFields={selectedFields}
        setSelectedFields={setSelectedFields}
        setFieldValue={setFieldValue}
        updatePubObj={updatePubObj}
        formRef={areaRef}
      />
    </Grid>
  );
  return (
    <GlobalProvider state={global}>
      <FocusFieldProvider>
        <ElementNoDrag>
          {maxHeight === undefined ? (
            fields
          ) : (
            <StyledScroller maxHeight={maxHeight} tabIndex={-1}>
              {fields}
            </StyledScroller>
          )}
        </ElementNoDrag>
      </FocusFieldProvider>
    </GlobalProvider>
  );
}
