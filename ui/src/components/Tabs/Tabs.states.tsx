import { useState } from 'react';
import { Sample } from '../../../gallery/Sample';
import { type Tab, Tabs } from './Tabs';

const tabs: [Tab, ...Tab[]] = [
  { name: 'Document' },
  { name: 'Library', icon: 'library', iconTooltip: 'Your library' },
  { name: 'Nowhere', hidden: true },
  { name: 'Articles', icon: 'file', iconTooltip: 'Articles online' },
  { name: 'Books', icon: 'book-open', iconTooltip: 'Books online' },
];

export default function TabsStates() {
  const [selected, setSelected] = useState({ tab: tabs[0], index: 0 });
  const select = (tab: Tab, index: number) => setSelected({ tab, index });
  return (
    <>
      {[false, true].map((useIcon) => (
        <Sample key={String(useIcon)} label={useIcon ? 'icons' : 'names'}>
          <Tabs tabs={tabs} selected={selected.tab} onSelect={select} useIcon={useIcon} />
        </Sample>
      ))}
      <Sample label="selected">tab {selected.index}</Sample>
    </>
  );
}
