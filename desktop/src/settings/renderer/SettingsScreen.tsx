import { styled } from '@reflorium/ui';
import type { ComponentType } from 'react';
import { CitationStyleSettings } from '../../docSettings/renderer/CitationStyleSettings';
import { SettingsDocument } from '../../docSettings/renderer/SettingsDocument';
import { GeneralSettings } from '../../generalSettings/renderer/GeneralSettings';
import { NotificationBar } from '../../messages/renderer/NotificationBar';
import { phrase } from '../../phrases/common/phrase';
import { SourcesSettings } from '../../sources/renderer/SourcesSettings';
import { useAppDispatch } from '../../store/renderer/store';
import { openSettingsAction } from '../../view/common/actions';
import type { SettingsViewName } from '../../view/common/state';
import { Separator } from '../../window/renderer/settingsParts';
import { WordPluginSettings } from '../../wordPlugin/renderer/WordPluginSettings';
import { CogMenu } from './CogMenu';
import { type SettingsTab, SettingsTabs } from './SettingsTabs';

const generalSettingsTabs: readonly SettingsTab<SettingsViewName>[] = [
  { id: 'general-settings', label: phrase('settings.general.tabName'), icon: 'cog' },
  { id: 'word-plugin-settings', label: phrase('settings.wordPlugin.tabName'), icon: 'word' },
  { id: 'sources-settings', label: phrase('settings.sources.tabName'), icon: 'tabs-search' },
];

const documentSettingsTabs: readonly SettingsTab<SettingsViewName>[] = [
  { id: 'citation-style-settings', label: phrase('settings.citationStyle.title'), icon: 'quotes' },
  { id: 'document-settings', label: phrase('settings.document.title'), icon: 'settings-file' },
];

const pages: Readonly<Record<SettingsViewName, { Content: ComponentType; minHeight: number }>> = {
  'general-settings': { Content: GeneralSettings, minHeight: 0 },
  'word-plugin-settings': { Content: WordPluginSettings, minHeight: 229 },
  'sources-settings': { Content: SourcesSettings, minHeight: 0 },
  'citation-style-settings': { Content: CitationStyleSettings, minHeight: 364 },
  'document-settings': { Content: SettingsDocument, minHeight: 364 },
};

const Page = styled.div<{ $minHeight: number }>`
  display: flex;
  flex-direction: column;
  min-height: ${({ $minHeight }) => $minHeight}px;
`;

/** The settings of the program, or those of the active document. */
export function SettingsScreen({ view }: { view: SettingsViewName }) {
  const dispatch = useAppDispatch();
  const { Content, minHeight } = pages[view];
  const isOfDocument = documentSettingsTabs.some(({ id }) => id === view);
  return (
    <>
      <SettingsTabs
        tabs={isOfDocument ? documentSettingsTabs : generalSettingsTabs}
        activeTab={view}
        onTabChange={(id) => dispatch(openSettingsAction(id))}
      >
        <Page $minHeight={minHeight}>
          <Content />
        </Page>
      </SettingsTabs>
      <NotificationBar />
      <Separator />
      <CogMenu />
    </>
  );
}
