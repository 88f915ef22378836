import { Sample } from '../../../gallery/Sample';
import { Button, ButtonLink, ButtonUnstyled } from './Button';

const kinds = ['default', 'default-alt', 'default-hover', 'primary', 'secondary', 'warning'] as const;
const sizes = ['large', 'medium', 'small'] as const;
const nothing = () => {};

export default function ButtonStates() {
  return (
    <>
      {kinds.map((kind) => (
        <Sample key={kind} label={kind}>
          <Button kind={kind}>Insert</Button>
          <Button kind={kind} active>
            Active
          </Button>
          <Button kind={kind} disabled>
            Disabled
          </Button>
          <Button kind={kind} iconLeft="library" iconRight="angle-down">
            Library
          </Button>
          <Button kind={kind} onSplitClick={nothing}>
            Split
          </Button>
          <Button kind={kind} showLoader />
          <Button kind={kind} iconLeft="cog" tooltip="Settings of <b>this</b> document" />
          <ButtonLink kind={kind} href="#Button">
            Link
          </ButtonLink>
          <ButtonLink kind={kind} href="#Button" disabled>
            Disabled link
          </ButtonLink>
        </Sample>
      ))}
      {sizes.map((size) => (
        <Sample key={size} label={size}>
          <Button size={size}>Text</Button>
          <Button size={size} iconLeft="plus" />
          <Button size={size} iconLeft="plus">
            Add
          </Button>
          <Button size={size} iconRight="angle-down">
            More
          </Button>
          <Button size={size} iconLeft="folder-line" iconRight="angle-down" />
          <Button size={size} iconLeft="folder-line" iconRight="angle-down">
            Both
          </Button>
          <Button size={size} onSplitClick={nothing}>
            Split
          </Button>
          <Button size={size} iconLeft="plus" onSplitClick={nothing} />
          <Button size={size} iconLeft="plus" iconRight="cog" onSplitClick={nothing}>
            Split
          </Button>
          <ButtonLink size={size} iconLeft="open-external">
            Link
          </ButtonLink>
          <ButtonLink size={size} iconRight="angle-down">
            Link
          </ButtonLink>
        </Sample>
      ))}
      <Sample label="unstyled">
        <ButtonUnstyled>Bare button</ButtonUnstyled>
      </Sample>
    </>
  );
}
