import { useState } from 'react';
import { Sample } from '../../../gallery/Sample';
import { Switch } from './Switch';

export default function SwitchStates() {
  const [checked, setChecked] = useState(true);
  const flip = () => setChecked(!checked);
  return (
    <>
      {[checked, !checked].map((state) => (
        <Sample key={String(state)} label={state === checked ? 'as it is' : 'the other way'}>
          <Switch checked={state} onChange={flip} />
          <Switch checked={state} onChange={flip}>
            Articles
          </Switch>
          <Switch checked={state} onChange={flip} childrenPosition="left">
            Books
          </Switch>
          <Switch checked={state} onChange={flip} size="small">
            Small
          </Switch>
          <Switch checked={state} onChange={flip} disabled>
            Disabled
          </Switch>
          <Switch checked={state} onChange={flip} switchDisabled>
            Switch disabled
          </Switch>
        </Sample>
      ))}
    </>
  );
}
