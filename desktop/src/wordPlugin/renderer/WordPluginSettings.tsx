import { styled } from '@reflorium/ui';
import { useEffect } from 'react';
import { getImagePath } from '../../app/renderer/getImagePath';
import { updateLocalSettingsAction } from '../../localSettings/common/actions';
import { getAutoUpdateBibliography } from '../../localSettings/common/selectors';
import { phrase } from '../../phrases/common/phrase';
import { useAppDispatch, useAppSelector } from '../../store/renderer/store';
import { ItemLabel, ItemsWrapper, StyledCheckbox } from '../../window/renderer/settingsParts';
import { checkWordStatusAction } from '../common/actions';
import { getWordStatus } from '../common/selectors';
import { WordPluginStatus } from './WordPluginStatus';

const StatusCell = styled.div`
  display: flex;
  align-items: flex-start;
  gap: 12px;
  > img {
    flex-shrink: 0;
  }
`;

export function WordPluginSettings() {
  const dispatch = useAppDispatch();
  const wordStatus = useAppSelector(getWordStatus);
  const autoUpdateBibliography = useAppSelector(getAutoUpdateBibliography);
  useEffect(() => {
    dispatch(checkWordStatusAction());
  }, [dispatch]);

  if (!wordStatus.available) return phrase('settings.wordPlugin.wordNotAvailable');
  const toggleAutoUpdate = () => {
    dispatch(updateLocalSettingsAction({ autoUpdateBibliography: !autoUpdateBibliography }));
    doVuvudud.mixpanel.track('update:settings-dialog:toggle-auto-update-bibliography');
  };
  return (
    <ItemsWrapper $labelWidth={100}>
      <ItemLabel>{phrase('settings.wordPlugin.headers.word')}</ItemLabel>
      <StatusCell>
        <img src={getImagePath('word-2019.png')} alt="" width={36} height={36} />
        <WordPluginStatus wordStatus={wordStatus} />
      </StatusCell>
      <span />
      <StyledCheckbox checked={autoUpdateBibliography} onChange={toggleAutoUpdate}>
        {phrase('settings.wordPlugin.autoUpdateBibliography')}
      </StyledCheckbox>
    </ItemsWrapper>
  );
}
