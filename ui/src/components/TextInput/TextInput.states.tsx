import { useState } from 'react';
import { Sample } from '../../../gallery/Sample';
import { TextInput } from './TextInput';

export default function TextInputStates() {
  const [value, setValue] = useState('Darwin');
  return (['outline', 'filled'] as const).flatMap((variant) =>
    (['large', 'small'] as const).map((inputSize) => {
      const look = { variant, inputSize };
      return (
        <Sample key={variant + inputSize} label={`${variant}, ${inputSize}`}>
          <TextInput {...look} placeholder="Page" value="" iconLeft="pencil" />
          <TextInput {...look} value={value} onChange={(event) => setValue(event.target.value)} />
          <TextInput
            {...look}
            value={value}
            iconLeft="search"
            iconRight="cross"
            onChange={(event) => setValue(event.target.value)}
            onIconRightClick={() => setValue('')}
          />
          <TextInput {...look} disabled placeholder="Disabled" iconLeft="search" />
          <TextInput {...look} disabled value="Disabled" />
        </Sample>
      );
    }),
  );
}
