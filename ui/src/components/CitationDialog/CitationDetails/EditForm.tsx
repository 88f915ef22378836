import type { CiteOptions } from '@reflorium/shared';
import { useLayoutEffect } from 'react';
import { styled } from '../../../styleKit';
import { Checkbox } from '../../Checkbox/Checkbox';
import { Select } from '../../Select/Select';
import { TextInput } from '../../TextInput/TextInput';
import type { DialogEvent } from '../tracking';
import { citationDetailsTheme } from './CitationDetails.theme';
import { useCiteOptionFields } from './citeOptionFields';

interface EditFormProps {
  citeOptions: CiteOptions;
  onChange: (options: CiteOptions) => void;
  onTrack: (eventName: DialogEvent) => void;
}

const FIRST_COLUMN_WIDTH = 112;

const Columns = styled.div`
  display: flex;
  gap: 10px;
`;

const FirstColumn = styled.div`
  width: ${FIRST_COLUMN_WIDTH}px;
`;

const TextField = styled(TextInput)`
  width: ${FIRST_COLUMN_WIDTH}px;
  margin: 0 5px 5px 0;
`;

const Pair = styled.div`
  display: flex;
  align-items: baseline;
  > :last-child {
    margin-left: 10px;
  }
`;

const NoAuthor = styled(Checkbox)`
  color: ${citationDetailsTheme.editForm.checkboxColor};
`;

/** How a citation is written. Every change counts at once. */
export function EditForm(props: EditFormProps) {
  const { replaceNumber, ...fields } = useCiteOptionFields({ ...props, source: 'details' });
  useLayoutEffect(replaceNumber, []);
  return (
    <Columns>
      <FirstColumn>
        <Select {...fields.locatorLabel} />
      </FirstColumn>
      <div>
        <TextField {...fields.locator} />
        <Pair>
          <TextField {...fields.prefix} /> / <TextField {...fields.suffix} />
        </Pair>
        <NoAuthor {...fields.noAuthor} />
      </div>
    </Columns>
  );
}
