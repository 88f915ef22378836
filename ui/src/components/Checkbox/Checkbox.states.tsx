import { useState } from 'react';
import { Sample } from '../../../gallery/Sample';
import { Checkbox } from './Checkbox';

export default function CheckboxStates() {
  const [checked, setChecked] = useState(true);
  const flip = () => setChecked(!checked);
  return (['large', 'small', 'smallest'] as const).map((size) => (
    <Sample key={size} label={size}>
      <Checkbox checkboxSize={size} checked={checked} onChange={flip}>
        Omit author
      </Checkbox>
      <Checkbox checkboxSize={size} checked={!checked} onChange={flip}>
        Omit author
      </Checkbox>
      <Checkbox checkboxSize={size} checked disabled onChange={flip}>
        Disabled
      </Checkbox>
      <Checkbox checkboxSize={size} checked={false} disabled onChange={flip}>
        Disabled
      </Checkbox>
      <Checkbox checkboxSize={size} checked={checked} onChange={flip} />
    </Sample>
  ));
}
