import { useEffect } from 'react';
import { useAppSelector } from '../../store/renderer/store';
import { getView } from '../../ui/common/selectors';
import { getViewWidth } from '../common/sizes';
import { PlainCard } from './PlainCard';

/** How long a new view takes to settle before the window takes its height. */
const LAYOUT_TIME = 100;

/** What the main window shows. */
export function Root() {
  const view = useAppSelector(getView);
  useEffect(() => {
    setTimeout(() => doVuvudud.window.resizeMainToContentHeight(), LAYOUT_TIME);
  }, [view]);
  return (
    <PlainCard windowType="MAIN" width={getViewWidth(view)}>
      {view}
    </PlainCard>
  );
}
