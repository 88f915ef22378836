import { styled } from '../../../styleKit';
import { Icon } from '../../Icon/Icon';
import { Shortcuts } from '../../Shortcuts/Shortcuts';
import { Markup } from '../../utils/Markup';
import { reachFromInput, useActiveList } from '../activeList';
import type { SearchFilter } from '../searchObject';
import { filtersDropdownTheme } from './FiltersDropdown.theme';

export interface FiltersDropdownProps {
  filters: readonly SearchFilter[];
  /** Markup. */
  title: string;
  subtitle: string;
  dividerText: string;
  actionText: string;
  onFilterSelected: (filter: SearchFilter) => void;
}

const { title: titleTheme, filterWrapper, filter: filterTheme, divider } = filtersDropdownTheme;

const Title = styled.div`
  display: flex;
  align-items: center;
  gap: 14px;
  min-height: 32px;
  background-color: ${titleTheme.backgroundColor};
  color: ${titleTheme.color};
  fill: ${titleTheme.iconColor};
`;

const Divider = styled.div`
  display: flex;
  align-items: center;
  gap: 10px;
  margin: 4px 0;
  background-color: ${divider.backgroundColor};
  color: ${divider.textColor};
  &::before,
  &::after {
    flex: 1;
    height: 1px;
    background-color: ${divider.lineColor};
    content: '';
  }
`;

const Subtitle = styled.div`
  margin-bottom: 6px;
  background-color: ${titleTheme.backgroundColor};
  color: ${titleTheme.color};
`;

const Row = styled.div<{ $active: boolean }>`
  display: flex;
  align-items: center;
  justify-content: space-between;
  box-sizing: border-box;
  height: 28px;
  margin: 0 -8px;
  padding: 0 8px;
  border-radius: ${filterTheme.borderRadius}px;
  background-color: ${({ theme, $active }) =>
    filterWrapper[$active ? 'activeBackgroundColor' : 'backgroundColor']({ theme })};
`;

const Name = styled.span`
  padding: 1px 4px;
  border: 1px solid ${filterTheme.borderColor};
  border-radius: ${filterTheme.borderRadius}px;
  background-color: ${filterTheme.backgroundColor};
  color: ${filterTheme.color};
`;

/** What Enter does with the active row. */
export const ActionHint = styled(({ text, className }: { text: string; className?: string }) => (
  <span className={className}>
    <Icon name="key-enter" size={18} />
    {text}
  </span>
))`
  display: flex;
  flex: none;
  align-items: center;
  gap: 4px;
  color: ${filtersDropdownTheme.filterAction.color};
  fill: ${filtersDropdownTheme.iconAction.color};
`;

/** The fields that a search can be narrowed by. */
export function FiltersDropdown(props: FiltersDropdownProps) {
  const { filters, title, subtitle, dividerText, actionText, onFilterSelected } = props;
  const { active, setActive, choose, shortcuts } = useActiveList(filters.length, (place) => {
    if (filters[place]) onFilterSelected(filters[place]);
  });
  return (
    <Shortcuts global shortcuts={shortcuts} stopMiddleware={reachFromInput}>
      <Title>
        <Icon name="keyboard" size={24} />
        <Markup text={title} />
      </Title>
      <Divider>{dividerText}</Divider>
      <Subtitle>{subtitle}</Subtitle>
      {filters.map(({ id, name }, place) => (
        <Row key={id} $active={place === active} onMouseMove={() => setActive(place)} onClick={choose}>
          <Name>{name}:</Name>
          {place === active && <ActionHint text={actionText} />}
        </Row>
      ))}
    </Shortcuts>
  );
}
