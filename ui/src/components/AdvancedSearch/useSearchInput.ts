import { useCallback, useLayoutEffect, useRef, useState } from 'react';
import type { AdvancedSearchProps } from './AdvancedSearch.props';
import {
  emptySearchInput,
  type SearchInputEffect,
  type SearchInputEvent,
  stepSearchInput,
} from './searchInput';

type FocusEffect = Extract<SearchInputEffect, { type: 'focus' }>;

function tellHost(effect: Exclude<SearchInputEffect, FocusEffect>, props: AdvancedSearchProps) {
  switch (effect.type) {
    case 'query':
      return props.onSearchQueryChange(effect.searchObject);
    case 'clearResults':
      return props.onSearchResultsClear(effect.searchObject);
    case 'clearTerms':
      return props.onSearchTermsClear();
    case 'lookup':
      return props.onLookupSearchTrigger?.(effect.text);
    case 'clearLookup':
      return props.onLookupClear?.();
    case 'filterSelected':
      return props.onFilterSelected?.(effect.id);
    case 'slashStart':
      return props.onSlashCommandStart?.();
    case 'slashEnd':
      return props.onSlashCommandEnd?.();
    case 'externalChipsChanged':
      return props.onExternalChipsChanged?.();
  }
}

/** The field's state and what changes it. A second event of one key press sees what the first has changed. */
export function useSearchInput(props: AdvancedSearchProps, moveFocus: (effect: FocusEffect) => void) {
  const [state, setState] = useState(emptySearchInput);
  const now = useRef(state);
  const latest = useRef(props);
  latest.current = props;
  const [focus, setFocus] = useState<FocusEffect>();
  const mover = useRef(moveFocus);
  mover.current = moveFocus;

  const send = useCallback((event: SearchInputEvent) => {
    const step = stepSearchInput(now.current, event, latest.current);
    now.current = step.state;
    setState(step.state);
    for (const effect of step.effects) {
      // What takes the focus may only be drawn now.
      if (effect.type === 'focus') setFocus(effect);
      else tellHost(effect, latest.current);
    }
  }, []);

  useLayoutEffect(() => {
    if (focus) mover.current(focus);
  }, [focus]);
  return { state, now, send };
}

/** The host's wishes, which come as changed properties. */
export function useHostChanges(props: AdvancedSearchProps, send: (event: SearchInputEvent) => void): void {
  const { searchObject, shouldSetPlainTextQuery = false, openSlashMode, chips, updatableChips } = props;
  const before = useRef<AdvancedSearchProps>(undefined);
  useLayoutEffect(() => {
    const last = before.current;
    before.current = props;
    if (!last) return send({ type: 'restore', searchObject });
    if (last.searchObject && !searchObject) send({ type: 'clear' });
    if (shouldSetPlainTextQuery && !last.shouldSetPlainTextQuery) send({ type: 'restore', searchObject });
    if (updatableChips && chips && JSON.stringify(chips) !== JSON.stringify(last.chips)) {
      send({ type: 'pushChips', chips });
    }
    if (openSlashMode && last.openSlashMode === false) send({ type: 'openSlashMode' });
  });
}
