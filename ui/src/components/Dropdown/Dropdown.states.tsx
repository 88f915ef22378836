import { useState } from 'react';
import { Sample } from '../../../gallery/Sample';
import { Button } from '../Button/Button';
import { Menu } from '../Menu/Menu';
import { MenuItem } from '../Menu/MenuItem';
import { Modal } from '../Modal/Modal';
import { Scroller } from '../Scroller/Scroller';
import { Select } from '../Select/Select';
import { Shortcuts } from '../Shortcuts/Shortcuts';
import { TextInput } from '../TextInput/TextInput';
import { Dropdown } from './Dropdown';

const locators = ['Page', 'Chapter', 'Figure'].map((label) => ({ value: label, label }));

export default function DropdownStates() {
  const [picked, setPicked] = useState('nothing');
  const [cancels, setCancels] = useState(0);
  const [toggles, setToggles] = useState<boolean[]>([]);
  const [heard, setHeard] = useState<string[]>([]);
  const hear = (who: string) => () => setHeard((now) => [...now, who]);
  const menu = (
    <Menu width={220}>
      {['Article', 'Book', 'Chapter', 'Thesis'].map((type) => (
        <MenuItem
          key={type}
          label={type}
          iconLeft={type === picked ? 'check' : undefined}
          onClick={() => setPicked(type)}
        />
      ))}
    </Menu>
  );
  return (
    <>
      <Sample label="alignments, directions">
        <Dropdown onToggle={(open) => setToggles([...toggles, open])}>
          <Button>left</Button>
          {menu}
        </Dropdown>
        <Dropdown alignment="center">
          <Button>center</Button>
          {menu}
        </Dropdown>
        <Dropdown alignment="right">
          <Button>right</Button>
          {menu}
        </Dropdown>
        <Dropdown direction="up">
          <Button>up</Button>
          {menu}
        </Dropdown>
        <span id="picked">
          picked {picked}, toggled {toggles.join(' ')}
        </span>
      </Sample>
      <Sample label="in place, stays open">
        <Dropdown disablePortal allowInsideClick disableMobileBehavior>
          <Button>Write something</Button>
          <div style={{ padding: 16 }}>
            <TextInput placeholder="Keeps its text" />
          </div>
        </Dropdown>
      </Sample>
      <Sample label="in a modal">
        <Modal title={`Cancelled ${cancels} times`} onCancel={() => setCancels(cancels + 1)}>
          <Dropdown>
            <Button>Type</Button>
            {menu}
          </Dropdown>
        </Modal>
      </Sample>
      <Sample label="layers">
        <Shortcuts
          global
          shortcuts={{ esc: hear('window'), enter: hear('window') }}
          stopMiddleware={() => false}
        >
          <Modal
            title="Where in the work?"
            onCancel={hear('modal')}
            onSubmit={hear('modal')}
            submitOnEnter
            shortcutsStopMiddleware={() => false}
          >
            <Dropdown disablePortal allowInsideClick onToggle={(open) => open || hear('dropdown')()}>
              <Button>Locator</Button>
              <div style={{ width: 200, padding: 16 }}>
                <Select options={locators} defaultValue={locators[0]} isSearchable leftLabel="Label" />
              </div>
            </Dropdown>
          </Modal>
        </Shortcuts>
        <span id="heard">{heard.join(' ')}</span>
      </Sample>
      <Sample label="in a scroller">
        <div style={{ width: 300, height: 100 }} id="scrolled">
          <Scroller>
            <div style={{ height: 300, paddingTop: 60 }}>
              <Dropdown direction="down">
                <Button>Follows me</Button>
                {menu}
              </Dropdown>
            </div>
          </Scroller>
        </div>
      </Sample>
    </>
  );
}
