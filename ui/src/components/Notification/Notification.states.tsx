import { useState } from 'react';
import { Sample } from '../../../gallery/Sample';
import { Notification } from './Notification';

const nothing = () => {};
const retry = { label: 'Retry', action: nothing };
const fileName = `${'Dissertation_Literatur_'.repeat(4)}2024.bib`;
const help = 'See <a href="https://example.org">the help</a>.';

export default function NotificationStates() {
  const [outside, setOutside] = useState(0);
  const bars = {
    label: <Notification label="2 references were updated." actions={[]} />,
    actions: (
      <Notification
        label="Version 2.4 is ready to install."
        actions={[
          { label: 'Restart', action: nothing },
          { label: 'Later', action: nothing },
        ]}
      />
    ),
    long: <Notification label={`Could not read references from ${fileName}.`} actions={[retry]} />,
    types: (
      <>
        <Notification type="confirmation" label="Saved" actions={[]} onClose={nothing} />
        <br />
        <Notification type="warning" label="Could not reach Reflorium." actions={[retry]} onClose={nothing} />
        <br />
        <Notification type="waiting" label="Syncing your library..." actions={[]} />
      </>
    ),
    progress: [0, 50, 100].map((value) => (
      <Notification
        key={value}
        label="Importing"
        progressLabel={`${value} %`}
        progressValue={value}
        actions={[{ label: 'Stop', action: nothing }]}
      />
    )),
    help: (
      <Notification
        icon="info"
        label="Some citations have no year."
        tooltipIcon="info"
        tooltipText="Why?"
        tooltipHelp={help}
        actions={[]}
        onClickOutside={() => setOutside((count) => count + 1)}
      />
    ),
  };
  return (
    <>
      {Object.entries(bars).map(([name, bar]) => (
        <Sample key={name} label={name}>
          <div style={{ width: 600 }} id={name}>
            {bar}
          </div>
          {name === 'help' && <span>{outside} presses outside</span>}
        </Sample>
      ))}
    </>
  );
}
