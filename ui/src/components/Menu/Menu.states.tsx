import { useState } from 'react';
import { Sample } from '../../../gallery/Sample';
import { Menu } from './Menu';
import { MenuItem } from './MenuItem';

const nothing = () => {};

export default function MenuStates() {
  const [exports, setExports] = useState(0);
  return (
    <Sample label="icons, submenu, plain, scrolled, large">
      <Menu width={220}>
        <MenuItem label="Edit reference" iconLeft="pencil" shortcut="E" onClick={nothing} />
        <MenuItem label="Chosen" iconLeft="check" />
        <MenuItem label="Export as" onClick={nothing}>
          <Menu>
            <MenuItem label="BibTeX" />
            <MenuItem label="RIS" onClick={() => setExports(exports + 1)} />
          </Menu>
        </MenuItem>
        <MenuItem label="Remove" disabled />
      </Menu>
      <Menu>
        <MenuItem label="Journal article" />
        <MenuItem label="Book" />
      </Menu>
      <Menu width={180} maxHeight={220}>
        {Array.from({ length: 20 }, (_, index) => (
          <MenuItem key={index} label={`Item ${index + 1}`} />
        ))}
      </Menu>
      <span>{exports} exports</span>
      <Menu variant="large">
        <MenuItem label="Journal article" />
        <MenuItem label="Book" />
      </Menu>
    </Sample>
  );
}
