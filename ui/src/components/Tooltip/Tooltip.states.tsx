import { Sample } from '../../../gallery/Sample';
import { Button } from '../Button/Button';
import { Tooltip, TooltipIcon, TooltipText } from './Tooltip';
import { TOOLTIP_INTERACTIVE_CLASS } from './TooltipBox';
import { TooltipLayer } from './TooltipLayer';
import { TooltipWithComponent } from './TooltipWithComponent';

const help = 'Shown as the <b>source</b> of a reference, see <a href="https://example.org">the help</a>.';

export default function TooltipStates() {
  return (
    <>
      <Sample label="sides">
        {(['auto', 'top', 'bottom', 'left', 'right', 'bottom-start'] as const).map((placement) => (
          <Tooltip key={placement} help={help} placement={placement}>
            {placement}
          </Tooltip>
        ))}
      </Sample>
      <Sample label="anchors">
        <input aria-label="Focus" />
        <TooltipIcon icon="info" help={help} fixed />
        <TooltipText text="A text with <i>markup</i>" help="Help" />
        <Tooltip help="Help" hideArrow>
          no arrow
        </Tooltip>
        <Tooltip help="Help" disabled>
          disabled
        </Tooltip>
        <Tooltip help="">nothing</Tooltip>
      </Sample>
      <Sample label="with a component">
        <TooltipWithComponent
          placement="bottom"
          tooltipClassName={TOOLTIP_INTERACTIVE_CLASS}
          component={<Button size="small">Press me</Button>}
        >
          stays while the pointer is on it
        </TooltipWithComponent>
        <div style={{ marginLeft: 60 }}>
          <TooltipWithComponent placement="right" forceVisibility component="always open">
            forced
          </TooltipWithComponent>
        </div>
      </Sample>
      <Sample label="bound by id, after 500 ms">
        <Button data-for="library" iconLeft="library" />
        <TooltipLayer id="library" gap={5} delay={500} padding="8px 4px">
          Your library
        </TooltipLayer>
      </Sample>
    </>
  );
}
